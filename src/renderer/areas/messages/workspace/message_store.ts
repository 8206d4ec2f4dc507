import { computed, reactive } from 'vue'
import { isObj, num } from '../../../../core/tools/readers'
import { createLoad } from '../../../base/model_kit/load'
import { failed, readResponse } from '../../../base/model_kit/load_result'
import { readPages } from '../../../base/model_kit/pages'
import { screenDeps } from '../../../base/model_kit/screen_deps'
import { withMalformedText } from '../../../base/requests/status_text'
import { registerReset } from '../../../base/resets'
import { samePerson, signedIn } from '../../../base/same_person'
import { store } from '../../../base/store'
import { toast } from '../../../base/toasts'
import { parseClasses, parseFoldBody } from '../records/hub_responses'
import type { InboxClasses } from '../records/hub_responses'
import { msgOf } from '../records/message'
import type { Msg } from '../records/message'
import { hubApi } from '../shared/hub_api'
import type { HubApi, HubScope } from '../shared/hub_api'
import { inboxScope } from './message_filter'
import { messageFailureText, readAllText } from './message_texts'

/** The inbox as the message screens show it. */
export interface MessageList {
  /** All rows in scope, newest first. The array is replaced on every change. */
  readonly items: readonly Msg[]
  /** Number of rows according to the service. */
  readonly total: number
  /** Number of reminders behind all rows. */
  readonly messageCount: number
  readonly classes: InboxClasses | null
  readonly classesFailed: string
  readonly loading: boolean
  /** Why the list is missing, outdated or incomplete; empty if it isn't. */
  readonly failed: string
}

const NO_COMPANY = '当前身份缺少所属公司，无法读取消息'
const CHANGED_WHILE_LOADING = '消息在翻页期间发生变化，当前结果未取全，请刷新后查看或导出'

const listFailureText = withMalformedText(messageFailureText, '消息内容暂时无法查看，请稍后刷新')
const classFailureText = withMalformedText(messageFailureText, '消息分类统计返回不完整，请刷新重试')

const sum = (numbers: readonly number[]) => numbers.reduce((all, each) => all + each, 0)

const figure = (data: unknown, key: string) => (isObj(data) ? (num(data[key]) ?? 0) : 0)

/** Returns the row with its newest reminder marked as read. */
function markedRow(old: Msg): Msg {
  if (old.seen) return old
  const foldUnread = Math.max(0, old.foldUnread - 1)
  return Object.freeze({ ...old, seen: true, foldUnread, read: foldUnread === 0 })
}

/** Creates a parser for the pages of the inbox. It keeps the total, which later pages may lack. */
function pageReader() {
  let total = 0
  return (data: unknown) => {
    const page = parseFoldBody(data)
    if (page === null) return null
    total = page.total ?? total
    return { ...page, total }
  }
}

export interface MessageStoreDeps {
  readonly hub: Pick<HubApi, 'inboxPage' | 'inboxClasses' | 'markRead' | 'readGroup'>
  /** The company and shop whose reminders are shown; null for a person without a company. */
  readonly scope: () => HubScope | null
  readonly showError: (text: string) => void
  /** Lowers the unread count by one. */
  readonly noteRead: () => void
  /** Updates the unread count in the tray, popup and today drawer at once. */
  readonly pollNow: () => Promise<void>
  readonly who?: () => unknown
}

/** Holds the inbox of the company and shop in `scope`. Every message screen shows a part of it. */
export function createMessageStore({
  hub,
  scope,
  showError,
  noteRead,
  pollNow,
  who = signedIn,
}: MessageStoreDeps) {
  const inbox = createLoad({
    scope,
    async ask(hubScope, reading) {
      if (hubScope === null) return failed(NO_COMPANY)
      const all = await readPages({
        reading,
        ask: (offset) => hub.inboxPage(hubScope, Number(offset)),
        read: pageReader(),
        failureText: listFailureText,
      })
      const isWhole = all.data === null || all.data.items.length === all.data.total
      return isWhole ? all : { ...all, text: CHANGED_WHILE_LOADING }
    },
  })
  const classes = createLoad({
    scope,
    ask: async (hubScope) =>
      hubScope === null
        ? failed(NO_COMPANY)
        : readResponse(await hub.inboxClasses(hubScope), parseClasses, classFailureText),
  })

  const items = computed(() => inbox.state.data?.items ?? [])
  const state: MessageList = reactive({
    items,
    total: computed(() => inbox.state.data?.total ?? 0),
    messageCount: computed(() => sum(items.value.map(({ foldCount }) => foldCount))),
    classes: computed(() => classes.state.data),
    classesFailed: computed(() => classes.state.text),
    loading: computed(() => inbox.state.busy || inbox.state.kind === 'loading'),
    failed: computed(() => inbox.state.text),
  })

  const load = () => Promise.all([inbox.load(), classes.load()])

  /**
   * Reloads the inbox after a change, such as messages marked as read. Polls first, because a new
   * unread count that arrives later would reload the inbox again.
   */
  async function follow() {
    await pollNow()
    return load()
  }

  /**
   * Marks the newest reminder of a row as read. Resolves to false if that failed or another person
   * has signed in.
   */
  async function markOne({ id }: Msg): Promise<boolean> {
    const isSame = samePerson(who)
    const { ok, data } = await hub.markRead(id)
    if (!isSame()) return false
    const saved = msgOf(data)
    if (!ok || saved?.id !== id || !saved.seen) {
      showError(ok ? '后台未返回已保存的消息状态，请刷新后确认' : '标为已读没成功，请再点一次')
      return false
    }
    inbox.change((all) => ({
      ...all,
      items: all.items.map((row) => (row.id === id ? markedRow(row) : row)),
    }))
    noteRead()
    await classes.load()
    return true
  }

  /**
   * Marks every group with unread rows as read. Resolves to null if another person has signed in.
   */
  async function readAll(): Promise<{ text: string; complete: boolean } | null> {
    const refusal = (text: string) => ({ text, complete: true })
    const hubScope = scope()
    if (inbox.state.kind !== 'ready' || inbox.state.busy || hubScope === null)
      return refusal('消息未取全，暂时不能批量已读')
    const unread = items.value.filter(({ read, group }) => !read && group)
    const groups = [...new Set(unread.map(({ group }) => group))]
    if (groups.length === 0) return refusal('当前没有可标为已读的消息')

    const isSame = samePerson(who)
    const responses = await Promise.all(groups.map((group) => hub.readGroup(group, hubScope)))
    if (!isSame()) return null
    await follow()
    if (!isSame()) return null
    const saved = responses.filter(({ ok }) => ok)
    const failures = responses.length - saved.length
    const text = readAllText(
      sum(saved.map(({ data }) => figure(data, 'changed'))),
      sum(saved.map(({ data }) => figure(data, 'skipped_urgent'))),
      failures,
    )
    return { text, complete: failures === 0 }
  }

  return Object.freeze({ state, inbox, classes, scope, load, follow, markOne, readAll })
}

export type MessageStore = ReturnType<typeof createMessageStore>

/** This window's inbox, shared by its message screens. */
export const messageStore = createMessageStore({
  hub: hubApi,
  scope: () => inboxScope(screenDeps.person(), screenDeps.view),
  showError: toast.error,
  // Otherwise the next poll would report a changed count, and the whole inbox would be reloaded.
  noteRead: () => (store.unread = Math.max(0, store.unread - 1)),
  pollNow: () => mv.pollNow(),
})
registerReset(() => {
  messageStore.inbox.reset()
  messageStore.classes.reset()
})
