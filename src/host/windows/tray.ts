import type { Menu, MenuItemConstructorOptions, Tray } from 'electron'
import { FOCUS_CHOICES } from '../../core/focus'
import type { FocusAct, FocusState } from '../../core/focus'
import type { PageKey } from '../../shared/records'

export interface TrayActions {
  /** Shows the main window and keeps its current page. */
  readonly showWindow: () => void
  readonly openPage: (page: PageKey) => void
  readonly openFeedback: () => void
  /** Whether the person may use the drawing application. */
  readonly canDraw: () => boolean
  readonly startDrawing: () => void
  readonly isAutoLaunch: () => boolean
  readonly setAutoLaunch: (on: boolean) => void
  readonly checkUpdate: () => void
  readonly focusState: () => FocusState
  readonly focusAct: (act: FocusAct) => void
  readonly quit: () => void
  /** The client's title, which contains the company's name, such as "橙溪·OA". */
  readonly brand: () => string
}

export interface TrayDeps {
  readonly icon: () => Tray
  readonly menu: (rows: MenuItemConstructorOptions[]) => Menu
  readonly version: string
}

interface TrayState {
  readonly signedIn: boolean
  readonly unread: number
}

const DEFAULT_PAGE = 'plan'

/** Escapes "&" as "&&", as a single "&" in a menu isn't shown but marks a shortcut key. */
const menuText = (text: string) => text.replaceAll('&', '&&')

function countText({ signedIn, unread }: TrayState): string {
  if (!signedIn) return '：未登录，提醒已暂停'
  return unread > 0 ? `：${unread} 条未读提醒` : ''
}

export function tooltip(state: TrayState, actions: TrayActions): string {
  const text = actions.brand() + countText(state)
  const focus = actions.focusState()
  return focus.active ? `${text}\n${focus.status}` : text
}

function focusRow({ focusState, focusAct }: TrayActions): MenuItemConstructorOptions {
  const { active, untilText } = focusState()
  return active
    ? {
        label: `结束专注模式（原定到 ${untilText} 恢复）`,
        click: () => focusAct({ action: 'stop' }),
      }
    : {
        label: '开启专注模式',
        submenu: FOCUS_CHOICES.map(({ key, label }) => ({
          label,
          click: () => focusAct({ action: 'start', choice: key }),
        })),
      }
}

function buildMenu(
  { signedIn, unread }: TrayState,
  actions: TrayActions,
  version: string,
): MenuItemConstructorOptions[] {
  const brand = menuText(actions.brand())
  const inbox = signedIn && unread > 0 ? `消息中心（${unread} 条未读）` : '消息中心'
  return [
    { label: `打开${brand}`, click: () => actions.openPage(DEFAULT_PAGE) },
    { label: inbox, click: () => actions.openPage('inbox') },
    { label: '工作计划', click: () => actions.openPage('plan') },
    { label: '意见反馈', click: actions.openFeedback },
    ...(actions.canDraw()
      ? [{ label: '打开 Pixora 澜图工坊客户端', click: actions.startDrawing }]
      : []),
    { type: 'separator' },
    focusRow(actions),
    {
      label: '开机自启',
      type: 'checkbox',
      checked: actions.isAutoLaunch(),
      click: ({ checked }) => actions.setAutoLaunch(checked),
    },
    { label: '检查更新', click: actions.checkUpdate },
    { label: `版本 ${version}`, enabled: false },
    { type: 'separator' },
    { label: `退出${brand}`, click: actions.quit },
  ]
}

/** Creates the tray icon, with its tooltip, menu and balloons. */
export function createTray(actions: TrayActions, { icon, menu, version }: TrayDeps) {
  const tray = icon()
  let state: TrayState = { signedIn: true, unread: 0 }
  /** Keeps an open menu from being garbage-collected, as Electron has no reference to it. */
  const shown: { menu?: Menu } = {}

  const refreshTray = () => {
    if (!tray.isDestroyed()) tray.setToolTip(tooltip(state, actions))
  }
  const update = (change: Partial<TrayState>) => {
    state = { ...state, ...change }
    refreshTray()
  }

  tray.on('double-click', () => actions.openPage(DEFAULT_PAGE))
  // Every balloon is about the main window: it was hidden in the tray, or it needs a login.
  tray.on('balloon-click', actions.showWindow)
  // Builds the menu on each click, so that it is up to date. With a fixed menu (`setContextMenu`),
  // Electron wouldn't emit `right-click`.
  tray.on('right-click', () => {
    shown.menu = menu(buildMenu(state, actions, version))
    tray.popUpContextMenu(shown.menu)
  })
  refreshTray()

  return Object.freeze({
    refreshTray,
    setTraySignedIn: (signedIn: boolean) =>
      update(signedIn ? { signedIn } : { signedIn, unread: 0 }),
    setTrayUnread: (unread: number) => update({ unread }),
    trayBalloon(title: string, text: string) {
      if (!tray.isDestroyed()) tray.displayBalloon({ iconType: 'info', title, content: text })
    },
  })
}
