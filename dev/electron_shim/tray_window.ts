/**
 * A small window that stands in for the notification area: tray icon, menu, balloons and message
 * boxes. It also has a switch that simulates a locked screen.
 */
import { EventEmitter } from 'node:events'
import { useBrowser } from './browser'
import { frameOf } from './frame'
import type { Row } from './menu'
import { measureScreen } from './screen'
import page from './tray_window.html?raw'

const SIZE = { width: 340, height: 600 }
const TITLE_BAR = 32

interface View {
  readonly icon: string | null
  readonly tooltip: string
  readonly menu: readonly Row[] | null
  readonly balloon: { readonly title: string; readonly text: string } | null
  readonly box: {
    readonly title: string
    readonly text: string
    readonly buttons: readonly string[]
  } | null
}

/**
 * Emits what the user does in the tray window: click, double-click, right-click, choose, answer,
 * lock, balloon-click.
 */
export const trayEvents = new EventEmitter()

let view: View = { icon: null, tooltip: '', menu: null, balloon: null, box: null }
let draw: ((change: Partial<View>) => Promise<unknown>) | null = null

export function showInTray(change: Partial<View>) {
  view = { ...view, ...change }
  draw?.(change).catch(() => null)
}

export async function openTrayWindow(onClosed: () => void) {
  const { tray } = await useBrowser()
  const { x, y, width } = await measureScreen(tray)
  const frame = await frameOf(tray)
  await frame.place({ ...SIZE, x: x + width - SIZE.width, y: y + TITLE_BAR })
  await tray.exposeBinding('act', (_source, kind: string, value: unknown) => {
    trayEvents.emit(kind, value)
  })
  await tray.setContent(page)
  tray.on('close', onClosed)
  draw = (change) =>
    tray.evaluate((changes) => {
      dispatchEvent(new CustomEvent('draw', { detail: changes }))
    }, change)
  await draw(view)
}
