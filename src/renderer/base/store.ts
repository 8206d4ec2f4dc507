import { shallowReactive } from 'vue'
import { isOneOf } from '../../core/tools/readers'
import { PAGE_KEYS } from '../../shared/records'
import type { AiDeepLinkParams, AppInfo, AuthState, PageKey } from '../../shared/records'
import { registerReset } from './resets'

export const DEFAULT_PAGE: PageKey = 'plan'

export const isPageKey = isOneOf(PAGE_KEYS)

/** Which menus the signed-in person may open. */
export interface Visibility {
  readonly menus: readonly string[]
  readonly canDraw: boolean
  readonly aiContext?: true
  readonly aiTaskLink?: true
}

/** A task on its way to the assistant. */
export interface TaskRef {
  readonly todoId: number
  readonly title: string
  readonly shopCode: string | null
  readonly companyId?: string
  readonly evidence?: string
}

export interface PageStore {
  auth: AuthState
  info: AppInfo | null
  page: PageKey
  /** Rises with every `setPage`; the route follows it. */
  navigationVersion: number
  lastPage: PageKey | null
  /** Whether a person, a reminder or the tray chose the page. */
  pageChosen: boolean
  /** The message or task that the next page brings into view. */
  focusId: number | null
  unread: number
  /** Rises with each look into the inbox: every minute, as long as the service answers. */
  inboxLooks: number
  /** Rises when the unread count changes; message lists reload on it. */
  inboxReload: number
  /** Rises when the service has newer data, also by `dataChanged`; screens reload on it. */
  pollTick: number
  visibility: Visibility | null
  /** Asks the message centre to open its receive settings. */
  channelsGuide: boolean
  aiTask: TaskRef | null
  aiConversationId: number | null
  aiLink: AiDeepLinkParams | null
  aiExpert: string | null
  /** Whether anybody can see this window, as the host tells. */
  shown: boolean
  /** Version of a downloaded update that waits to be installed. */
  updatePending: string | null
}

/** What belongs to one person, while it is empty. */
const NOBODYS = Object.freeze({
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
 * What the screens of one window share. Every record in it is replaced as a whole,
 * never edited in place, so it can be compared by identity and sent to the main process.
 */
export const store: PageStore = shallowReactive({
  ...NOBODYS,
  auth: { loggedIn: false, me: null, loginBusy: false },
  info: null,
  page: DEFAULT_PAGE,
  navigationVersion: 0,
  inboxLooks: 0,
  inboxReload: 0,
  pollTick: 0,
  shown: true,
  updatePending: null,
})

registerReset(() => Object.assign(store, NOBODYS))

/** For whoever has changed what other screens show, too: all read again. */
export const dataChanged = () => void (store.pollTick += 1)

export interface PageChoice {
  readonly focusId?: number | null
  /** Chosen by the client itself, so a better default may still replace it. */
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

/** Opens a page, wherever the person is. */
export function setPage(page: PageKey, choice: PageChoice = {}) {
  choosePage(page, choice)
  store.navigationVersion += 1
}

/** Notes which page a route belongs to, without moving the route again. */
export const setTdPage = (page: PageKey) => choosePage(page, {})
