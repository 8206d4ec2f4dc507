import { expect, test } from 'vitest'
import { answered, refused } from '../../../../shared/testing'
import { folded, sent } from '../shared/testing'
import { createMessageStore } from './message_store'
import type { MessageStoreDeps } from './message_store'

const CLASSES = answered({ audiences: [] })

function open(hub: Partial<MessageStoreDeps['hub']> = {}) {
  const complaints: string[] = []
  const store = createMessageStore({
    hub: {
      inboxPage: () => Promise.resolve(answered(folded([sent(1), sent(2, { group: 'promo' })]))),
      inboxClasses: () => Promise.resolve(CLASSES),
      markRead: () => Promise.resolve(refused(500)),
      readGroup: () => Promise.resolve(answered({ changed: 2, skipped_urgent: 1 })),
      ...hub,
    },
    complain: (text) => void complaints.push(text),
  })
  return { ...store, complaints, ids: () => store.state.items.map(({ id }) => id) }
}

test('all pages become one list without doubles', async () => {
  const offsets: number[] = []
  const { state, loadInbox, ids } = open({
    inboxPage(_, offset) {
      offsets.push(offset)
      const [items, next_offset] = offset === 0 ? [[1, 2], 50] : [[2, 3], null]
      return Promise.resolve(
        answered(
          folded(
            items.map((id) => sent(id)),
            { next_offset, total: 3 },
          ),
        ),
      )
    },
  })
  await loadInbox()
  expect([offsets, ids()]).toEqual([
    [0, 50],
    [1, 2, 3],
  ])
  expect(state).toMatchObject({ total: 3, messageCount: 3, failed: '', loading: false })
  expect(state.classes).not.toBeNull()
})

test.each([
  ['a refusal', refused(403), '没有权限查看这些消息', 0],
  ['rubbish', answered({ items: [null], unread_count: 1 }), '消息内容暂时无法查看，请稍后刷新', 0],
  [
    'pages in a circle',
    answered(folded([sent(1)], { next_offset: 50 })),
    '消息内容暂时无法查看，请稍后刷新',
    0,
  ],
  [
    'a count that does not fit',
    answered(folded([sent(1)], { total: 2 })),
    '消息在翻页期间发生变化，当前结果未取全，请刷新后查看或导出',
    1,
  ],
])('%s is told', async (_, answer, text, rows) => {
  const { state, loadInbox } = open({ inboxPage: () => Promise.resolve(answer) })
  await loadInbox()
  expect([state.failed, state.items.length, state.loading]).toEqual([text, rows, false])
})

test('a reload keeps the rows, another scope empties them, and late answers change nothing', async () => {
  const waiting: (() => void)[] = []
  const { state, loadInbox, resetInbox, ids } = open({
    inboxPage: ({ company }) => {
      const items = company === 'SH03' ? [sent(3)] : [sent(1)]
      return new Promise((resolve) => waiting.push(() => resolve(answered(folded(items)))))
    },
  })
  const answerAll = () => waiting.splice(0).forEach((answer) => answer())
  const load = async (...scope: Parameters<typeof loadInbox>) => {
    const loaded = loadInbox(...scope)
    answerAll()
    await loaded
  }
  await load('all')
  const again = loadInbox('all')
  expect(ids()).toEqual([1])

  const other = loadInbox('all', 'SH03')
  expect(ids()).toEqual([])
  answerAll()
  await Promise.all([again, other])
  expect(ids()).toEqual([3])

  const left = loadInbox()
  resetInbox()
  answerAll()
  await left
  expect(state).toMatchObject({ items: [], loading: false, company: '' })
})

test('marking a row read takes one reminder off its fold', async () => {
  const markRead = () => Promise.resolve(answered({ id: 1, read_at: '2026-03-02' }))
  const { state, loadInbox, markOne } = open({
    inboxPage: () =>
      Promise.resolve(answered(folded([sent(1, { fold_count: 4, fold_unread: 3 })]))),
    markRead,
  })
  await loadInbox()
  const [row] = state.items
  expect(row && (await markOne(row))).toBe(true)
  expect(state.items[0]).toMatchObject({ foldUnread: 2, foldCount: 4, read: false })
  expect(state.items[0]?.raw.read_at).toBe('2026-03-02')
})

test('a mark that is not confirmed changes nothing', async () => {
  const answers = [refused(500), answered({ id: 2, read_at: 'x' }), answered({ id: 1 })]
  const { state, loadInbox, markOne, complaints } = open({
    markRead: () => Promise.resolve(answers.shift() ?? refused(500)),
  })
  await loadInbox()
  const [row] = state.items
  for (let at = 0; at < 3; at += 1) expect(row && (await markOne(row))).toBe(false)
  expect(state.items[0]).toBe(row)
  expect(complaints).toEqual([
    '标为已读没成功，请再点一次',
    '后台未返回已保存的消息状态，请刷新后确认',
    '后台未返回已保存的消息状态，请刷新后确认',
  ])
})

test('marking everything read asks once for each group and reloads', async () => {
  const groups: string[] = []
  const { readAll, loadInbox, resetInbox } = open({
    readGroup(group) {
      groups.push(group)
      return Promise.resolve(group === 'promo' ? refused(500) : answered({ changed: 2 }))
    },
  })
  expect((await readAll())?.text).toBe('当前没有可标为已读的消息')
  const loading = loadInbox()
  expect((await readAll())?.text).toBe('消息未取全，暂时不能批量已读')
  await loading
  expect(await readAll()).toEqual({
    text: '已标为已读 2 条；紧急 0 条未标，须逐条查看；1 个分类没标成功',
    complete: false,
  })
  expect(groups).toEqual(['order', 'promo'])

  const left = readAll()
  resetInbox()
  expect(await left).toBeNull()
})
