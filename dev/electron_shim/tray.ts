/*
 * Forwards the host's tray calls to the tray window as partial changes of its view, and re-emits
 * the clicks made there as events of the tray. Both directions go through `tray_window`, whose
 * view and emitter are shared by the whole process.
 */
import type { DisplayBalloonOptions, NativeImage } from 'electron'
import { EventEmitter } from 'node:events'
import { nativeImage } from './image'
import { Menu } from './menu'
import type { PartOf } from './real'
import { showInTray, trayEvents } from './tray_window'

const CLICKS = ['click', 'double-click', 'right-click', 'balloon-click']

export class Tray extends EventEmitter implements PartOf<Electron.Tray> {
  constructor(icon: string | NativeImage) {
    super()
    const picture = typeof icon === 'string' ? nativeImage.createFromPath(icon) : icon
    if (picture.isEmpty()) throw new Error(`Failed to load image from path '${String(icon)}'`)
    showInTray({ icon: picture.toDataURL() })
    for (const click of CLICKS) trayEvents.on(click, () => this.emit(click, {}))
  }

  setToolTip(tooltip: string) {
    showInTray({ tooltip })
  }
  /** As in Electron, the tray holds no reference to the menu: the caller has to keep it. */
  popUpContextMenu(menu?: unknown) {
    const shown = new WeakRef(menu as Menu)
    // Drops the listener of the menu shown before, so that an id is looked up only in the latest
    // one. `once` lets each opening yield one choice, which does nothing if the menu has been
    // garbage collected.
    trayEvents.removeAllListeners('choose').once('choose', (id: number) => {
      const current = shown.deref()
      if (current) Menu.drawn(current).choose(id)
    })
    showInTray({ menu: Menu.drawn(menu as Menu).rows })
  }
  displayBalloon({ title, content }: DisplayBalloonOptions) {
    showInTray({ balloon: { title, text: content } })
  }
  isDestroyed = () => false
}
