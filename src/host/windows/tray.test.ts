/*
 * Checks the tray icon's tooltip, menu and balloon clicks against fakes, and the one-time hint
 * about the tray. `setUp` hands `createTray` a fake icon, spied actions and a menu builder that
 * only records its rows. A test first emits `right-click` through `openMenu`, which makes the tray
 * build its rows from the current state, and then picks one of those rows with `choose`. The
 * hint's tests need no tray, only a marker and two spies.
 */
import type { Menu, MenuItemConstructorOptions, Tray } from 'electron'
import { EventEmitter } from 'node:events'
import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import { expect, test, vi } from 'vitest'
import { DEFAULT_FOCUS, focusStateOf } from '../../core/focus'
import { createTray } from './tray'
import { createTrayHint } from './tray_hint'

function setUp() {
  // Held weakly, so that only a reference inside `createTray` can keep the menu alive.
  let shown: WeakRef<object> | null = null
  const icon = Object.assign(new EventEmitter(), {
    tip: '',
    isDestroyed: () => false,
    setToolTip: (tip: string) => (icon.tip = tip),
    // Like Electron's tray, this fake keeps no reference to the menu that it shows.
    popUpContextMenu: (menu: object) => (shown = new WeakRef(menu)),
    displayBalloon: vi.fn(),
  })
  const actions = {
    showWindow: vi.fn(),
    openPage: vi.fn(),
    openFeedback: vi.fn(),
    canDraw: vi.fn(() => false),
    startDrawing: vi.fn(),
    isAutoLaunch: () => true,
    setAutoLaunch: vi.fn(),
    checkUpdate: vi.fn(),
    focusState: vi.fn(() => focusStateOf(DEFAULT_FOCUS, 0)),
    focusAct: vi.fn(),
    quit: vi.fn(),
    brand: () => '素岩&家·OA',
  }
  // The rows of the last menu that was built. They stay empty until `openMenu` runs, and don't
  // follow later changes of the state.
  let rows: MenuItemConstructorOptions[] = []
  const tray = createTray(actions, {
    icon: () => icon as unknown as Tray,
    menu: (built) => {
      rows = built
      return {} as Menu
    },
    version: '1.2.3',
  })
  // Separators have no label, so they appear in the result as their type.
  const openMenu = () => {
    icon.emit('right-click')
    return rows.map(({ label, type }) => label ?? type)
  }
  // An unknown label does nothing here, so a wrong one only shows in the later check of the
  // action. The click always reports `checked: false`, as if the checkbox had just been cleared.
  const choose = (label: string) =>
    rows
      .find((row) => row.label === label)
      ?.click?.({ checked: false } as never, undefined, {} as never)
  return { icon, tray, actions, openMenu, choose, shownMenu: () => shown?.deref() }
}

test('the tray shows the brand with the unread count, or with a note after a logout', () => {
  const { icon, tray, openMenu } = setUp()
  expect(icon.tip).toBe('素岩&家·OA')
  tray.setTrayUnread(5)
  expect(icon.tip).toBe('素岩&家·OA：5 条未读提醒')
  expect(openMenu()).toEqual([
    '打开素岩&&家·OA',
    '消息中心（5 条未读）',
    '工作计划',
    '意见反馈',
    'separator',
    '开启专注模式',
    '开机自启',
    '检查更新',
    '版本 1.2.3',
    'separator',
    '退出素岩&&家·OA',
  ])

  // Signing out also sets the count to 0. That is why the tooltip has no count after the next
  // login, although 5 was never withdrawn.
  tray.setTraySignedIn(false)
  expect(icon.tip).toBe('素岩&家·OA：未登录，提醒已暂停')
  expect(openMenu()).toContain('消息中心')
  tray.setTraySignedIn(true)
  expect(icon.tip).toBe('素岩&家·OA')
})

test('tray menu items run their actions, as do a double click on the icon and a click on a balloon', () => {
  const { icon, actions, openMenu, choose } = setUp()
  openMenu()
  for (const label of ['消息中心', '工作计划', '意见反馈', '开机自启', '退出素岩&&家·OA'])
    choose(label)
  icon.emit('double-click')
  icon.emit('balloon-click')
  expect(actions.showWindow).toHaveBeenCalledOnce()
  // The first two calls come from the menu rows, the last `plan` from the double click.
  expect(actions.openPage.mock.calls).toEqual([['inbox'], ['plan'], ['plan']])
  expect(actions.openFeedback).toHaveBeenCalledOnce()
  expect(actions.setAutoLaunch).toHaveBeenCalledWith(false)
  expect(actions.quit).toHaveBeenCalledOnce()
})

test('the tray menu has the drawing application only for people who may use it', () => {
  const { actions, openMenu, choose } = setUp()
  const row = '打开 Pixora 澜图工坊客户端'
  expect(openMenu()).not.toContain(row)
  actions.canDraw.mockReturnValue(true)
  expect(openMenu().indexOf(row)).toBe(openMenu().indexOf('意见反馈') + 1)
  choose(row)
  expect(actions.startDrawing).toHaveBeenCalledOnce()
})

test('the tray shows an active focus mode and can end it', () => {
  const { icon, tray, actions, openMenu, choose } = setUp()
  const until = Date.parse('2026-05-01T11:00:00+08:00')
  // The state is computed for one millisecond before the end, so the focus mode still counts as
  // active.
  actions.focusState.mockReturnValue(focusStateOf({ ...DEFAULT_FOCUS, until }, until - 1))
  // The tooltip only changes on a refresh, while the menu reads the focus state each time it is
  // built.
  tray.refreshTray()
  expect(icon.tip).toBe('素岩&家·OA\n专注模式中，到 11:00 自动恢复')
  expect(openMenu()).toContain('结束专注模式（原定到 11:00 恢复）')
  choose('结束专注模式（原定到 11:00 恢复）')
  expect(actions.focusAct).toHaveBeenCalledExactlyOnceWith({ action: 'stop' })
})

test('an open tray menu is not garbage-collected', async () => {
  const { openMenu, shownMenu } = setUp()
  openMenu()
  // A `WeakRef` keeps its target alive until the current job ends, so the collection must run in a
  // later one.
  await new Promise(setImmediate)
  setFlagsFromString('--expose-gc')
  // The flag adds `gc` only to contexts created after it was set, so it is taken from a new one.
  runInNewContext('gc')()
  expect(shownMenu()).toBeDefined()
})

test('the hint that the client stays in the tray is shown only once, even after a restart', () => {
  const balloon = vi.fn()
  const warn = vi.fn()
  const write = () => {
    throw new Error('磁盘满了')
  }
  const first = createTrayHint({ shownOnce: { exists: () => false, write }, balloon, warn })
  // The marker can't be written here, so only the flag in memory stops the second call.
  expect([first(), first()]).toEqual([true, false])
  expect(balloon).toHaveBeenCalledExactlyOnceWith('OA 还在运行', '已缩到右下角托盘，右键图标可退出')
  expect(warn).toHaveBeenCalledExactlyOnceWith('缩到托盘的提示标记没写上：磁盘满了')

  expect(createTrayHint({ shownOnce: { exists: () => true, write }, balloon, warn })()).toBe(false)
  expect(balloon).toHaveBeenCalledOnce()
})
