/**
 * Maps the pages that the tray, links and reminders open, such as "inbox", to the screens of the
 * main window.
 */
import { homeRole } from '../../core/roles'
import type { HomeRole } from '../../core/roles'
import type { PageKey } from '../../shared/records'
import { store } from '../base/store'
import { showAddress, tdAddress } from './addresses'
import { placeOf } from './catalog'
import type { ScreenName } from './catalog'
import { focusTask } from './task_focus'

/** The value that `store.page` gets when a menu column opens. Other columns don't change it. */
export const LEGACY_PAGE: Readonly<Record<string, PageKey>> = Object.freeze({
  workbench: 'home',
  tasks: 'tasks',
  team: 'team',
  messages: 'inbox',
  assistant: 'ai',
  plans: 'plan',
  report: 'order_upload',
  fenxi: 'fenxi',
  manage: 'settings',
  settings: 'settings',
})

const homeOf = (role: HomeRole | null): ScreenName =>
  role === null || role === 'service' ? 'workbench/operator' : `workbench/${role}`

const SCREENS: Readonly<Record<Exclude<PageKey, 'home'>, ScreenName>> = Object.freeze({
  tasks: 'tasks/single',
  team: 'team/execution',
  inbox: 'messages/received',
  ai: 'assistant/thread',
  plan: 'plans/schedule',
  order_upload: 'report/orders',
  fenxi: 'fenxi/entry',
  suggest: 'apps/suggestions',
  external: 'apps/selection',
  settings: 'settings/preferences',
})

function screenOf(page: PageKey, role: HomeRole | null, focusId: number | null): ScreenName {
  if (page === 'home') return homeOf(role)
  return page === 'tasks' && focusId !== null ? 'tasks/detail' : SCREENS[page]
}

const addressOf = (screen: ScreenName) => tdAddress(placeOf(screen))

/** Pages that keep the current tab if their menu column is already open. */
const PAGES_WITH_TABS: readonly PageKey[] = ['tasks', 'team', 'plan']

const staysOnTab = (page: PageKey, screen: ScreenName, hash: string): boolean =>
  PAGES_WITH_TABS.includes(page) && new RegExp(`^#/oa/${placeOf(screen).column}/\\d+$`).test(hash)

/** Converts an address that old links may contain. Null for any other address. */
export function legacyTdHash(hash: string, role: HomeRole | null): string | null {
  if (/^#\/oa\/home\/\d+$/.test(hash)) return addressOf(homeOf(role))
  if (/^#\/oa\/feedback\/\d+$/.test(hash)) return addressOf(SCREENS.suggest)
  return null
}

const accountRole = () => homeRole(store.auth.me?.roles ?? [])

export function syncLegacyHash() {
  const hash = legacyTdHash(location.hash, accountRole())
  if (hash !== null) showAddress(hash)
}

/** Opens the screen that belongs to `store.page`. */
export function syncLegacyPage() {
  const { page, focusId, aiConversationId } = store
  const screen = screenOf(page, accountRole(), focusId)
  const opensItem = focusId !== null || aiConversationId !== null
  if (!opensItem && staysOnTab(page, screen, location.hash)) return
  if (page === 'tasks' && focusId !== null) focusTask(focusId)
  showAddress(addressOf(screen))
}
