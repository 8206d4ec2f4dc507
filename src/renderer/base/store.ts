import { shallowReactive } from 'vue'
import { isOneOf } from '../../core/tools/readers'
import { PAGE_KEYS } from '../../shared/records'
import type { AiDeepLinkParams, AppInfo, AuthState, PageKey } from '../../shared/records'
import { registerReset } from './resets'

export const DEFAULT_PAGE: PageKey = 'plan'

export const isPageKey = isOneOf(PAGE_KEYS)

/** The menus and features that the signed-in person may use. */
export interface Visibility {
  readonly menus: readonly string[]
  readonly canDraw: boolean
  readonly aiContext?: true
  readonly aiTaskLink?: true
}

/** A task that the assistant is asked about. */
export interface TaskRef {
  readonly todoId: number
  readonly title: string
  readonly shopCode: string | null
  readonly companyId?: string
  readonly evidence?: string
}

export interface PageStore {
  /**
   * The login state. `loggedIn` and `me` can differ from those of the main process: see
   * `applyAuthState`.
   */
  auth: AuthState
  info: AppInfo | null
  page: PageKey
  /** Incremented by `setPage`. The window then navigates to the address of `page`. */
  navigationVersion: number
  lastPage: PageKey | null
  /** False while the page is only the client's default, which the home page may replace. */
  pageChosen: boolean
  /** The message or task to show on the page that opens. */
  focusId: number | null
  unread: number
  /** Incremented by each successful inbox poll, about once a minute. */
  inboxPolls: number
  /** Incremented when the number of unread messages changes, which makes message lists reload. */
  inboxReload: number
  /**
   * Makes screens reload. Incremented by `dataChanged`, and when the service has newer data or can
   * be reached again.
   */
  pollTick: number
  visibility: Visibility | null
  /** Asks the message centre to open its receive settings. */
  channelsGuide: boolean
  aiTask: TaskRef | null
  aiConversationId: number | null
  aiLink: AiDeepLinkParams | null
  aiExpert: string | null
  /** Whether the window is visible, as reported by the main process. */
  shown: boolean
  /** Version of a downloaded update that waits to be installed. */
  updatePending: string | null
}

/** The fields that belong to one person, with their empty values. */
const NO_PERSON = Object.freeze({
  lastPage: null,
  pageChosen: false,
  focusId: null,
  unread: 0,
  visibility: null,
  channelsGuide: false,
  aiTask: null,
  aiConversationId: null,
  aiLink: null,
  aiExpert: null,
})

/**
 * The state that the screens of a window share. Replace its records instead of changing their
 * fields: only the store's own fields are reactive.
 */
export const store: PageStore = shallowReactive({
  ...NO_PERSON,
  auth: { loggedIn: false, me: null, loginBusy: false },
  info: null,
  page: DEFAULT_PAGE,
  navigationVersion: 0,
  inboxPolls: 0,
  inboxReload: 0,
  pollTick: 0,
  shown: true,
  updatePending: null,
})

registerReset(() => Object.assign(store, NO_PERSON))

/** Makes screens reload. Call it after changing something that other screens show, too. */
export const dataChanged = () => void (store.pollTick += 1)

export interface PageChoice {
  readonly focusId?: number | null
  /** True if the client chose the page, not the person. The home page may still replace it. */
  readonly auto?: boolean
  readonly conversationId?: number | null
  readonly aiLink?: AiDeepLinkParams | null
}

function choosePage(page: PageKey, choice: PageChoice) {
  if (page !== store.page) store.lastPage = store.page
  store.page = page
  store.pageChosen = !choice.auto
  store.focusId = choice.focusId ?? null
  store.aiConversationId = choice.conversationId ?? null
  store.aiLink = choice.aiLink ?? null
}

/** Opens a page and navigates to its route. */
export function setPage(page: PageKey, choice: PageChoice = {}) {
  choosePage(page, choice)
  store.navigationVersion += 1
}

/** Records the page of the current route, without navigating. */
export const setTdPage = (page: PageKey) => choosePage(page, {})
