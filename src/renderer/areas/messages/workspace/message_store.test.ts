/*
 * Runs the message store against a stub hub, without the app's own store or requests. `open`
 * builds a store whose scope, signed-in person and counters live in `world`, so a test can change
 * them midway and see what the store called. The tests cover loading and its failures, marking one
 * row as read, and marking whole groups.
 */
import { expect, test } from 'vitest'
import { reactive } from 'vue'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { inboxPage, rawReminder } from '../records/testing'
import type { HubScope } from '../shared/hub_api'
import { createMessageStore } from './message_store'
import type { MessageStoreDeps } from './message_store'

const CLASSES = okResponse({ audiences: [] })

/**
 * By default the inbox holds two unread rows, in the groups order and promo, and marking a single
 * row fails. A test passes the hub methods that it needs to behave differently.
 */
function open(hub: Partial<MessageStoreDeps['hub']> = {}) {
  const errors: string[] = []
  const world = reactive({
    scope: { company: 'SH03', shop: '' } as HubScope | null,
    person: 'P1',
    read: 0,
    polls: 0,
  })
  const store = createMessageStore({
    hub: {
      inboxPage: () =>
        Promise.resolve(
          okResponse(inboxPage([rawReminder(1), rawReminder(2, { group: 'promo' })])),
        ),
      inboxClasses: () => Promise.resolve(CLASSES),
      markRead: () => Promise.resolve(errorResponse(500)),
      readGroup: () => Promise.resolve(okResponse({ changed: 2, skipped_urgent: 1 })),
      ...hub,
    },
    // Read from `world` at each call, so a new scope takes effect without creating another store.
    scope: () => world.scope,
    showError: (text) => void errors.push(text),
    noteRead: () => (world.read += 1),
    pollNow: async () => void (world.polls += 1),
    who: () => world.person,
  })
  // `ids` is a function because `state.items` is replaced on every change; a list taken here would
  // stay empty.
  return { ...store, world, errors, ids: () => store.state.items.map(({ id }) => id) }
}

test('inbox pages are joined without duplicates, and the total may be missing on later pages', async () => {
  const offsets: number[] = []
  const { state, load, ids } = open({
    inboxPage(_, offset) {
      offsets.push(offset)
      // The first page names 50 as the next offset, and null on the second ends the reading. Row 2
      // is on both pages but must be kept once, which leaves three rows to match the total of 3.
      const [items, next_offset] = offset === 0 ? [[1, 2], 50] : [[2, 3], null]
      const rows = items.map((id) => rawReminder(id))
      return Promise.resolve(
        okResponse(inboxPage(rows, { next_offset, total: offset === 0 ? 3 : undefined })),
      )
    },
  })
  await load()
  expect([offsets, ids()]).toEqual([
    [0, 50],
    [1, 2, 3],
  ])
  expect(state).toMatchObject({ total: 3, messageCount: 3, failed: '', loading: false })
  expect(state.classes).not.toBeNull()
})

// The last number is how many rows remain. An incomplete list keeps the row it got along with the
// failure text, while the other two cases have no rows to show.
test.each([
  ['a refused request', errorResponse(403), '没有权限查看这些消息', 0],
  [
    'a malformed response',
    okResponse({ items: [null], unread_count: 1 }),
    '消息内容暂时无法查看，请稍后刷新',
    0,
  ],
  [
    'fewer rows than the total',
    okResponse(inboxPage([rawReminder(1)], { total: 2 })),
    '消息在翻页期间发生变化，当前结果未取全，请刷新后查看或导出',
    1,
  ],
])('loading the inbox reports %s', async (_, response, text, rows) => {
  const { state, load } = open({ inboxPage: () => Promise.resolve(response) })
  await load()
  expect(state).toMatchObject({ failed: text, loading: false })
  expect(state.items).toHaveLength(rows)
})

test('a person without a company gets an explanation, and nothing is requested', async () => {
  let requestCount = 0
  // The count rises only if the stub is called, so 0 proves that the scope was checked before any
  // request.
  const { state, load, world } = open({ inboxPage: async () => okResponse((requestCount += 1)) })
  world.scope = null
  await load()
  expect([state.failed, requestCount]).toEqual(['当前身份缺少所属公司，无法读取消息', 0])
})

test('marking a row as read lowers its unread count by one, even during a reload', async () => {
  const markRead = () => Promise.resolve(okResponse({ id: 1, read_at: '2026-03-02' }))
  const { state, load, markOne, world } = open({
    inboxPage: () =>
      Promise.resolve(okResponse(inboxPage([rawReminder(1, { fold_count: 4, fold_unread: 3 })]))),
    markRead,
  })
  await load()
  const [row] = state.items
  // The response of a reload that began earlier must not undo the mark.
  const reload = load()
  expect(row && (await markOne(row))).toBe(true)
  await reload
  // The row stands for four reminders, three of them unread. Marking the newest leaves two, so the
  // row is seen but not yet read.
  expect(state.items[0]).toMatchObject({ foldUnread: 2, foldCount: 4, read: false })
  expect([state.items[0]?.seen, world.read]).toEqual([true, 1])
})

test("a read mark that the service doesn't confirm changes nothing and shows an error", async () => {
  // The answers are a refusal, a record with another id, and the right id without `read_at`. The
  // last two arrive as successes, so checking the status alone would accept them.
  const responses = [errorResponse(500), okResponse({ id: 2, read_at: 'x' }), okResponse({ id: 1 })]
  const { state, load, markOne, errors } = open({
    markRead: () => Promise.resolve(responses.shift() ?? errorResponse(500)),
  })
  await load()
  const [row] = state.items
  for (let at = 0; at < 3; at += 1) expect(row && (await markOne(row))).toBe(false)
  // Compares identity: a marked row would be a new object, so the old one must still be in place.
  expect(state.items[0]).toBe(row)
  expect(errors).toEqual([
    '标为已读没成功，请再点一次',
    '后台未返回已保存的消息状态，请刷新后确认',
    '后台未返回已保存的消息状态，请刷新后确认',
  ])
})

test('marking all as read sends one request per group, reports the totals and reloads', async () => {
  const groups: string[] = []
  const { readAll, load, world } = open({
    readGroup(group) {
      groups.push(group)
      return Promise.resolve(group === 'promo' ? errorResponse(500) : okResponse({ changed: 2 }))
    },
  })
  const loading = load()
  // The list is still loading here, so the groups with unread rows aren't fully known and no
  // request may be sent.
  expect((await readAll())?.text).toBe('消息未取全，暂时不能批量已读')
  await loading
  // Only the order group succeeds, with 2 changed and no `skipped_urgent`, which counts as 0. The
  // promo group is the one failure and makes `complete` false.
  expect(await readAll()).toEqual({
    text: '已标为已读 2 条；紧急 0 条未标，须逐条查看；1 个分类没标成功',
    complete: false,
  })
  // One pair of groups shows that the refused call sent nothing, and the single poll comes from
  // the reload afterwards.
  expect([groups, world.polls]).toEqual([['order', 'promo'], 1])

  // `readAll` notes the person before it first waits, so the switch on the next line happens while
  // the requests are pending. The result must then be null, so that P2 isn't shown the outcome of
  // P1's action.
  const pending = readAll()
  world.person = 'P2'
  expect(await pending).toBeNull()
})
