/**
 * Tray, links and reminders name pages ("inbox", "plan"), the main window names columns and tabs.
 * This is where the one becomes the other.
 */
import { homeRole } from '../../core/roles'
import type { HomeRole } from '../../core/roles'
import type { PageKey } from '../../shared/records'
import { store } from '../base/store'
import { showAddress, tdAddress } from './addresses'
import { focusTask } from './task_focus'

/** The page that a column counts as; other columns leave the page as it is. */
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

interface Target {
  readonly column: string
  readonly tab: number
}

const target = (column: string, tab = 0): Target => Object.freeze({ column, tab })

const PAGE_TARGETS: Readonly<Record<PageKey, Target>> = Object.freeze({
  home: target('workbench'),
  tasks: target('tasks', 1),
  team: target('team', 2),
  inbox: target('messages'),
  ai: target('assistant'),
  plan: target('plans'),
  order_upload: target('report'),
  fenxi: target('fenxi'),
  suggest: target('feedback'),
  external: target('selection'),
  settings: target('settings'),
})

const TASK_DETAIL = target('tasks', 4)

/** Each role has its own home page. */
const homeTarget = (role: HomeRole | null) =>
  target('workbench', role === 'hq' ? 2 : role === 'boss' ? 1 : role === 'admin' ? 3 : 0)

export function legacyTdTarget(page: PageKey, role: HomeRole | null, focusId: number | null) {
  if (page === 'home') return homeTarget(role)
  if (page === 'tasks' && focusId !== null) return TASK_DETAIL
  return PAGE_TARGETS[page]
}

/** Pages whose columns have several tabs: whoever is there already stays on their tab. */
const PAGES_WITH_TABS: readonly PageKey[] = ['tasks', 'team', 'plan']

export const keepTdHash = (page: PageKey, { column }: Target, hash: string): boolean =>
  PAGES_WITH_TABS.includes(page) && new RegExp(`^#/oa/${column}/\\d+$`).test(hash)

/** The present form of an address that older links may still carry. */
export function legacyTdHash(hash: string, role: HomeRole | null): string | null {
  if (/^#\/oa\/home\/\d+$/.test(hash)) return tdAddress(homeTarget(role))
  if (/^#\/oa\/feedback\/\d+$/.test(hash)) return tdAddress(PAGE_TARGETS.suggest)
  return null
}

const accountRole = () => homeRole(store.auth.me?.roles ?? [])

export function syncLegacyHash() {
  const hash = legacyTdHash(location.hash, accountRole())
  if (hash !== null) showAddress(hash)
}

/** Moves the route to the page that was chosen last. */
export function syncLegacyPage() {
  const { page, focusId, aiConversationId } = store
  const found = legacyTdTarget(page, accountRole(), focusId)
  const handsOver = focusId !== null || aiConversationId !== null
  if (!handsOver && keepTdHash(page, found, location.hash)) return
  if (page === 'tasks' && focusId !== null) focusTask(focusId)
  showAddress(tdAddress(found))
}
