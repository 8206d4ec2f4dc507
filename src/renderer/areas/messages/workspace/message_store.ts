import { shallowReactive } from 'vue'
import { isObj, num } from '../../../../core/tools/readers'
import { createTurn } from '../../../../core/tools/turn'
import { registerReset } from '../../../base/resets'
import { toast } from '../../../base/toasts'
import { parseClasses, parseFoldBody } from '../shared/hub_answers'
import type { InboxClasses } from '../shared/hub_answers'
import { hubApi } from '../shared/hub_api'
import type { HubApi } from '../shared/hub_api'
import { inboxMessageOf, isUnread, msgOf } from '../shared/message'
import type { Msg } from '../shared/message'
import { messageFailureText, readAllText } from './message_texts'

export type MessageTab = 'all' | 'biz' | 'data' | 'nudge' | 'system'

export interface MessageList {
  /** Every row of the scope, newest first. The list is replaced with each change. */
  items: readonly Msg[]
  /** How many rows the service counts. */
  total: number
  /** How many reminders the rows stand for. */
  messageCount: number
  classes: InboxClasses | null
  classesFailed: string
  loading: boolean
  /** Why the list is missing or incomplete; empty while all is well. */
  failed: string
  currentTab: MessageTab
  /** Empty for all companies, as `shop` is for all shops. */
  company: string
  shop: string
}

const NOTHING = Object.freeze({ items: [], total: 0, messageCount: 0, classes: null })

const initial = (): MessageList => ({
  ...NOTHING,
  classesFailed: '',
  loading: false,
  failed: '',
  currentTab: 'all',
  company: '',
  shop: '',
})

const UNREADABLE = '消息内容暂时无法查看，请稍后刷新'
const CHANGED_MEANWHILE = '消息在翻页期间发生变化，当前结果未取全，请刷新后查看或导出'

function firstOfEach(rows: readonly Msg[]) {
  const seen = new Set<number>()
  return rows.filter(({ id }) => !seen.has(id) && seen.add(id))
}

const sum = (numbers: readonly number[]) => numbers.reduce((all, each) => all + each, 0)

const figure = (data: unknown, key: string) => (isObj(data) ? (num(data[key]) ?? 0) : 0)

export interface MessageStoreDeps {
  readonly hub: Pick<HubApi, 'inboxPage' | 'inboxClasses' | 'markRead' | 'readGroup'>
  readonly complain: (text: string) => void
}

/** Holds the whole inbox of the scope in view; every message screen shows a part of it. */
export function createMessageStore({ hub, complain }: MessageStoreDeps) {
  const state = shallowReactive(initial())
  const turn = createTurn()
  const visit = createTurn()

  /** All pages, one after another; a text when one can't be had, null when overtaken. */
  async function readPages(isCurrent: () => boolean) {
    const rows: Msg[] = []
    let total = 0
    let offset: number | null = 0
    while (offset !== null) {
      const answer = await hub.inboxPage(state, offset)
      if (!isCurrent()) return null
      if (!answer.ok) return messageFailureText(answer)
      const page = parseFoldBody(answer.data)
      if (page === null || (page.nextOffset !== null && page.nextOffset <= offset))
        return UNREADABLE
      for (const raw of page.items) rows.push(msgOf(raw))
      total = page.total ?? total
      offset = page.nextOffset
    }
    return { items: firstOfEach(rows), total }
  }

  /** Empties the list as well when it is of another tab, company or shop. */
  function begin(currentTab: MessageTab, company: string, shop: string) {
    const isSame =
      currentTab === state.currentTab && company === state.company && shop === state.shop
    Object.assign(state, isSame ? {} : NOTHING, { currentTab, company, shop, failed: '' })
    return turn.next()
  }

  async function loadInbox(
    tab: MessageTab = 'all',
    company = state.company,
    shop = state.shop,
  ): Promise<void> {
    const mine = begin(tab, company, shop)
    state.loading = true
    const read = await readPages(() => turn.isCurrent(mine))
    if (read === null) return
    state.loading = false
    if (typeof read === 'string') {
      Object.assign(state, NOTHING, { failed: read })
      return
    }
    Object.assign(state, read, {
      messageCount: sum(read.items.map(({ foldCount }) => foldCount)),
      failed: read.total === read.items.length ? '' : CHANGED_MEANWHILE,
    })
    await loadClasses(mine)
  }

  /** Shows why there is nothing to ask for, in place of a load. */
  function refuseInbox(tab: MessageTab, failed: string) {
    begin(tab, '', '')
    Object.assign(state, NOTHING, { loading: false, failed })
  }

  async function loadClasses(mine = turn.now()) {
    const answer = await hub.inboxClasses(state)
    if (!turn.isCurrent(mine)) return
    state.classes = answer.ok ? parseClasses(answer.data) : null
    if (!answer.ok) state.classesFailed = messageFailureText(answer)
    else state.classesFailed = state.classes ? '' : '消息分类统计返回不完整，请刷新重试'
  }

  /** Marks the newest reminder of a row read; answers whether that is saved. */
  async function markOne({ id }: Msg): Promise<boolean> {
    const [mine, here] = [turn.now(), visit.now()]
    const { ok, data } = await hub.markRead(id)
    if (!visit.isCurrent(here)) return false
    const saved = inboxMessageOf(data)
    if (!ok || saved?.id !== id || isUnread(saved)) {
      complain(ok ? '后台未返回已保存的消息状态，请刷新后确认' : '标为已读没成功，请再点一次')
      return false
    }
    // A load that has begun meanwhile brings the saved state.
    if (!turn.isCurrent(mine)) return true
    state.items = state.items.map((old) => {
      if (old.id !== id) return old
      const fold_unread = Math.max(0, old.foldUnread - (isUnread(old.raw) ? 1 : 0))
      return msgOf({ ...old.raw, ...saved, fold_count: old.raw.fold_count, fold_unread })
    })
    await loadClasses()
    return true
  }

  /** Marks every group with unread rows read; null when the person has changed meanwhile. */
  async function readAll(): Promise<{ text: string; complete: boolean } | null> {
    const refusal = (text: string) => ({ text, complete: true })
    if (state.failed || state.loading) return refusal('消息未取全，暂时不能批量已读')
    const unread = state.items.filter(({ read, group }) => !read && group)
    const groups = [...new Set(unread.map(({ group }) => group))]
    if (groups.length === 0) return refusal('当前没有可标为已读的消息')

    const here = visit.now()
    const answers = await Promise.all(groups.map((group) => hub.readGroup(group, state)))
    if (!visit.isCurrent(here)) return null
    const saved = answers.filter(({ ok }) => ok)
    await loadInbox(state.currentTab)
    if (!visit.isCurrent(here)) return null
    const failures = answers.length - saved.length
    const text = readAllText(
      sum(saved.map(({ data }) => figure(data, 'changed'))),
      sum(saved.map(({ data }) => figure(data, 'skipped_urgent'))),
      failures,
    )
    return { text, complete: failures === 0 }
  }

  function resetInbox() {
    turn.next()
    visit.next()
    Object.assign(state, initial())
  }

  return Object.freeze({ state, loadInbox, refuseInbox, markOne, readAll, resetInbox })
}

export type MessageStore = ReturnType<typeof createMessageStore>

/** The one inbox of this window. */
export const messageStore = createMessageStore({ hub: hubApi, complain: toast.error })
registerReset(messageStore.resetInbox)
