import type { MenuItem, MenuItemConstructorOptions, PopupOptions } from 'electron'
import type { PartOf } from './real'
import { showInTray, trayEvents } from './tray_window'

/** A menu item, as the tray window draws it. */
export interface Row {
  readonly id: number
  readonly type: NonNullable<MenuItemConstructorOptions['type']>
  readonly label: string
  readonly checked: boolean
  readonly enabled: boolean
  readonly rows: readonly Row[]
}

/** As in Electron, a single "&" marks the access key and isn't shown. */
const shownLabel = (label: string) => label.replace(/&(.?)/g, '$1')

export class Menu implements PartOf<Electron.Menu> {
  static buildFromTemplate = (template: readonly MenuItemConstructorOptions[]) => new Menu(template)
  // Windows of the stand-in have no menu bar.
  static setApplicationMenu = () => undefined

  readonly #items: MenuItemConstructorOptions[] = []
  readonly #rows: readonly Row[]

  constructor(template: readonly MenuItemConstructorOptions[] = []) {
    this.#rows = this.#add(template)
  }

  #add(template: readonly MenuItemConstructorOptions[]): Row[] {
    return template
      .filter((item) => item.visible ?? true)
      .map((item) => ({
        id: this.#items.push(item) - 1,
        type: item.type ?? (item.submenu ? 'submenu' : 'normal'),
        label: shownLabel(item.label ?? ''),
        checked: item.checked ?? false,
        enabled: item.enabled ?? true,
        rows: Array.isArray(item.submenu) ? this.#add(item.submenu) : [],
      }))
  }

  /** Opens a context menu. Only the tray window can draw menus, so it appears there. */
  popup({ window }: PopupOptions = {}) {
    trayEvents.removeAllListeners('choose').once('choose', (id: number) => {
      const role = this.#items[id]?.role as 'cut' | 'copy' | 'paste' | 'selectAll' | undefined
      if (role) (window as Electron.BrowserWindow).webContents[role]()
      else Menu.drawn(this).choose(id)
    })
    showInTray({ menu: this.#rows })
  }

  /** The rows of a menu, and `choose` to select one of them. */
  static drawn = (menu: Menu) => ({
    rows: menu.#rows,
    choose(id: number) {
      const item = menu.#items[id]
      if (!item) return
      const checked = item.type === 'checkbox' ? !item.checked : item.checked
      item.click?.({ ...item, checked } as unknown as MenuItem, undefined, {})
    },
  })
}
