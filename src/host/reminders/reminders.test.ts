/** The whole way of a reminder, from the service to the popup and back, on a clock of its own. */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { DEFAULT_FOCUS } from '../../core/focus'
import { readMessage } from '../../core/unread_reminder'
import { VIEW_READ_ONLY } from '../../core/view_as'
import type { ApiResult, Me } from '../../shared/records'
import { okResponse, errorResponse } from '../../shared/testing'
import { pickNew } from './inbox_poller'
import { createFollower } from './reminders'
import { createClient, ME, MINUTE } from './testing'

const NOON = new Date(2026, 4, 4, 12)

let client = createClient()
let { service } = client

async function startWith(...ids: number[]) {
  ids.forEach((id) => service.add({ id }))
  client.logIn()
  await client.pass(0)
}

beforeEach(() => {
  vi.useFakeTimers({ now: NOON })
  client = createClient()
  service = client.service
})
afterEach(() => {
  client.logOut()
  vi.useRealTimers()
})

test('a new reminder pops up, counts, speaks and is reported, once', async () => {
  await startWith(7)
  expect(client).toMatchObject({ open: true, unread: 1, spoken: ['12:00 7'] })
  expect(service.asked).toContain(
    'POST /api/hub/inbox/delivered {"ids":[7],"channels":[{"id":7,"channel":"popup","status":"sent"}]}',
  )
  await client.pass(30)
  expect(client).toMatchObject({ shown: 1, spoken: ['12:00 7'] })

  service.add({ id: 9 })
  service.add({ id: 8 })
  await client.pass(1)
  expect(client.ids()).toEqual([7, 8, 9])
  expect(client.spoken.at(-1)).toBe('3 条')
  // It has no line in the popup, so it is read aloud itself.
  service.add({ id: 10, popup: false })
  await client.pass(1)
  expect(client.spoken.at(-1)).toBe('12:32 10')
})

test('acknowledging reads the reminders and answers the plan', async () => {
  await startWith(1, 2)
  service.add({ source: 'plan' })
  service.reminders = [
    'no record',
    { id: 30, status: 'cancelled', hub_message_id: 3 },
    { id: 31, status: 'escalated', hub_message_id: 3 },
  ]
  await client.pass(1)
  expect(await client.act({ action: 'ack' })).toEqual({ ok: true, message: '已标为已读' })
  await client.pass(0)
  expect(client).toMatchObject({ open: false, unread: 0 })
  expect(client.spoken.at(-1)).toBe('hushed')
  expect(service.asked).toContain('POST /api/plan/reminders/31/respond')
})

test('a popup stays open for a second try when the service can not be reached', async () => {
  await startWith(1, 2, 3)
  const refusals = [0, 503, 404]
  service.answers = ({ path }) =>
    path.endsWith('/read') ? errorResponse(refusals.shift() ?? 200) : null
  expect(await client.act({ action: 'ack' })).toEqual({
    ok: false,
    message: '有 2 条没标成已读，请检查网络后再点一次',
  })
  expect(client.open).toBe(true)
  service.answers = null
  expect((await client.act({ action: 'ack' })).ok).toBe(true)
  expect(client.open).toBe(false)
})

test('whoever views the client as somebody else is told that they can mark nothing', async () => {
  client.me = { ...ME, read_only: true }
  await startWith(1)
  service.answers = ({ method }) => (method === 'POST' ? errorResponse(403) : null)
  expect(await client.act({ action: 'ack' })).toEqual({ ok: false, message: VIEW_READ_ONLY })
  expect(client.open).toBe(true)
  // Any other refusal is nothing that another click could change.
  client.me = ME
  expect((await client.act({ action: 'ack' })).ok).toBe(true)
})

test('a reminder that arrives during a click stays', async () => {
  service.answers = ({ path }) =>
    path === '/api/plan/reminders'
      ? new Promise((resolve) => setTimeout(() => resolve(errorResponse(500)), 3 * MINUTE))
      : null
  service.add({ source: 'plan' })
  await startWith()
  for (const action of [{ action: 'ack' }, { action: 'snooze', minutes: 60 }]) {
    const click = client.act(action)
    const id = service.add({ source: 'plan' })
    await client.pass(3)
    expect((await click).ok).toBe(true)
    await client.pass(0)
    expect(client.ids()).toEqual([id])
    expect(client.popup?.unreadCount).toBe(service.unread().length)
  }
})

test('what was read in the message centre leaves the popup, with its number', async () => {
  await startWith(1, 2)
  service.add({ id: 3, level: 'urgent' })
  await client.pass(1)
  service.read(2)
  await client.pass(1)
  expect(client.popup).toMatchObject({ total: 2, unreadCount: 2, urgent: true })
  service.read(3)
  service.add({ id: 4 })
  await client.pass(1)
  expect(client.popup).toMatchObject({ total: 2, urgent: false })
  expect(client.spoken.at(-1)).toBe('2 条')

  // The service tells of the newest 50 only: what is older than these has not been read for that.
  Array.from({ length: 50 }, () => service.add({ id: service.messages.length + 1, popup: false }))
  service.read(4)
  await client.pass(1)
  expect(client.popup).toMatchObject({ total: 2, unreadCount: 51 })
  // Nor does it follow from an answer of which nothing can be read.
  service.answers = () => okResponse({ items: [{}, null], unread_count: 2 })
  await client.pass(1)
  expect(client.open).toBe(true)
  service.answers = null
  for (const { id } of service.messages) service.read(id)
  await client.pass(1)
  expect(client.open).toBe(false)
})

test('a snoozed reminder comes back while it is unread, without a sound', async () => {
  vi.setSystemTime('2026-05-04T09:50:00+08:00')
  await startWith(1, 2)
  expect(await client.act({ action: 'snooze', minutes: 30 })).toEqual({
    ok: true,
    message: '好的，30 分钟后（10:20）再提醒你',
  })
  expect(client.open).toBe(false)
  const said = client.spoken.length
  service.read(1)
  await client.pass(29)
  expect(client.open).toBe(false)
  await client.pass(1)
  expect(client).toMatchObject({ open: true, shown: 2, spoken: { length: said } })
  expect(client.ids()).toEqual([2])
})

test.each<[string, back: () => Promise<void>, after: number | null]>([
  [
    'the service can not be reached when it is due',
    async () => {
      service.answers = () => errorResponse(0)
      await client.pass(15)
      service.answers = () => okResponse('<html>')
      await client.pass(5)
      service.answers = null
    },
    1,
  ],
  [
    'the computer sleeps meanwhile',
    async () => {
      await client.pass(2)
      client.sleep(60)
    },
    1,
  ],
  [
    'it is read before the service answers again',
    async () => {
      service.answers = () => errorResponse(0)
      await client.pass(15)
      service.read(1)
      service.answers = null
    },
    null,
  ],
])('a snoozed reminder keeps its time when %s', async (_, until, after) => {
  await startWith(1)
  await client.act({ action: 'snooze', minutes: 10 })
  await until()
  expect(client.open).toBe(false)
  await client.pass(after ?? 30)
  expect(client.ids()).toEqual(after === null ? [] : [1])
})

test('what focus mode holds back joins the next popup, if it is still unread by then', async () => {
  await startWith(1, 2)
  await client.act({ action: 'snooze', minutes: 10 })
  client.focus = { ...DEFAULT_FOCUS, until: Date.now() + 20 * MINUTE }
  await client.pass(19)
  expect(client.open).toBe(false)
  service.read(1)
  service.add({ id: 5 })
  await client.pass(2)
  expect(client.ids()).toEqual([2, 5])
  expect(client.spoken.at(-1)).toBe('2 条')
})

test('the service snoozes what is planned; what it refuses is snoozed here', async () => {
  service.add({ source: 'plan' })
  service.add({ source: 'plan' })
  service.reminders = [
    { id: 11, status: 'sent', hub_message_id: 1 },
    { id: 12, status: 'pending', hub_message_id: 2 },
  ]
  service.answers = ({ path }) => (path.includes('/12/snooze') ? errorResponse(500) : null)
  await startWith()
  await client.act({ action: 'snooze', minutes: 10 })
  expect(service.asked).toContain('POST /api/plan/reminders/11/snooze {"minutes":10}')
  await client.pass(10)
  expect(client.ids()).toEqual([2])
})

test('opening, closing and hiding act at once; anything else is refused', async () => {
  await startWith(1, 4)
  expect(await client.act({ action: 'snooze', minutes: 15 })).toMatchObject({ ok: false })
  expect(await client.act(null)).toMatchObject({ ok: false })
  await client.act({ action: 'view' })
  await client.act({ action: 'view' })
  expect(client).toMatchObject({ opened: [4, null], open: false })
  service.add({ id: 5 })
  await client.pass(1)
  const said = client.spoken.length
  await client.act({ action: 'autohide' })
  expect(client).toMatchObject({ open: false, spoken: { length: said } })

  service.add({ id: 6 })
  await client.pass(1)
  client.closeByHand()
  service.add({ id: 7 })
  await client.pass(1)
  expect(client.ids()).toEqual([7])
})

test('a week away gives one popup and one summary, and a single reminder after it is shown', async () => {
  await startWith(...Array.from({ length: 40 }, (_, index) => index + 1))
  await client.pass(60)
  expect(client).toMatchObject({ shown: 1, unread: 40, spoken: ['40 条'] })
  expect(client.popup).toMatchObject({ total: 40, summaryOnly: true, lines: [] })
  expect(await client.act({ action: 'ack' })).toEqual({
    ok: true,
    message: '已关闭，没列出的提醒仍在消息中心',
  })
  await client.pass(60)
  expect(client).toMatchObject({ shown: 1, unread: 40 })

  client.logOut()
  await startWith()
  await client.act({ action: 'close' })
  service.add()
  await client.pass(1)
  expect(client.popup).toMatchObject({ total: 1, summaryOnly: false, lines: [{ id: 41 }] })
  expect(await client.act({ action: 'ack' })).toEqual({ ok: true, message: '已标为已读' })
  expect(service.unread()).toHaveLength(40)
})

test('the summary after focus mode counts all unread messages', async () => {
  client.focus = { ...DEFAULT_FOCUS, until: Date.now() + 20 * MINUTE }
  await startWith(...Array.from({ length: 60 }, (_, index) => index + 1))
  await client.reminders.speakUnreadSummary()
  expect(client.spoken).toEqual(['60 条'])
})

test('a clock that jumps announces nothing twice and holds nothing back', async () => {
  await startWith(1)
  for (const hours of [8, -1, 24]) {
    client.sleep(hours * 60)
    await client.pass(2)
    expect(client.shown).toBe(service.messages.length)
    service.add()
    await client.pass(1)
    expect(client.shown).toBe(service.messages.length)
  }
  expect(client.spoken.at(-1)).toBe('4 条')
})

test('whatever the service answers, the next good answer is announced', async () => {
  const bad: (() => ApiResult | Promise<ApiResult>)[] = [
    () => errorResponse(0, '网络连接失败，请稍后重试'),
    () => errorResponse(500, 'oops'),
    () => okResponse(null),
    () => okResponse({ items: [], unread_count: '3' }),
    () => okResponse({ items: { 0: 1 }, unread_count: 3 }),
    () => okResponse({ items: [null, 4, 'x', {}, { id: '5' }, [6]], unread_count: 3 }),
    () => Promise.reject(new Error('broken')),
    () => new Promise((resolve) => setTimeout(() => resolve(errorResponse(0)), 5 * MINUTE)),
  ]
  service.answers = ({ path }) => (path === '/api/hub/inbox' ? (bad.shift()?.() ?? null) : null)
  await startWith(1)
  await client.pass(20)
  expect(client).toMatchObject({ shown: 1, unread: 1 })
  expect(client.warnings[0]).toBe('消息中心轮询失败：网络连接失败，请稍后重试')
  expect(client.warnings[2]).toBe('消息中心轮询失败：消息中心返回格式不对')
})

test('a popup that can not be opened is made up for by the next one', async () => {
  client.broken = true
  await startWith(1)
  expect(client.warnings).toEqual(['提醒弹窗显示失败：no window'])
  expect(client.spoken).toEqual(['12:00 1'])
  expect(service.asked.join()).not.toContain('delivered')
  client.broken = false
  service.add()
  await client.pass(1)
  expect(client.ids()).toEqual([1, 2])
})

test('looks into the inbox once at a time, and not at all while nobody is in', async () => {
  const looks = () => service.asked.filter((row) => row === 'GET /api/hub/inbox').length
  await client.reminders.pollNow()
  expect(looks()).toBe(0)

  let answer: (result: ApiResult) => void = () => undefined
  service.answers = () => new Promise((resolve) => (answer = resolve))
  client.logIn()
  await client.reminders.pollNow()
  expect(looks()).toBe(1)
  answer(errorResponse(500))
  await client.pass(0)
  // More about the same person is no reason to look.
  client.logIn()
  expect(looks()).toBe(1)
  void client.reminders.pollNow()
  expect(looks()).toBe(2)
})

test('holds reminders back until it knows whose they are', async () => {
  client.known = false
  await startWith(1)
  await client.pass(1)
  expect(client).toMatchObject({ unread: 1, shown: 0, spoken: [] })
  client.known = true
  client.logIn()
  await client.pass(0)
  expect(client.shown).toBe(1)
})

test('an old unread message stays known among thousands of others', () => {
  const old = [1, 2].map((id) => readMessage({ id, read_at: null })).filter((item) => item !== null)
  const announced = new Set(Array.from({ length: 2000 }, (_, index) => index + 2))
  const first = pickNew(old, announced)
  expect(first.fresh.map(({ id }) => id)).toEqual([1])
  expect([...first.notified].sort((a, b) => a - b).slice(0, 3)).toEqual([1, 2, 4])
  expect(pickNew(old, first.notified).fresh).toEqual([])
})

test('reading some of more than 50 brings up no older ones', async () => {
  await startWith(...Array.from({ length: 80 }, (_, index) => index + 1))
  await client.act({ action: 'close' })
  for (const id of [80, 79, 78]) {
    service.read(id)
    await client.pass(1)
  }
  expect(client).toMatchObject({ open: false, shown: 1, spoken: ['50 条', 'hushed'] })
  service.add({ id: 81 })
  await client.pass(1)
  expect(client.ids()).toEqual([81])
})

test('a popup that nobody could see stays until somebody can', async () => {
  await startWith(1)
  client.locked = true
  await client.act({ action: 'autohide' })
  expect(client.open).toBe(true)
  client.locked = false
  await client.act({ action: 'autohide' })
  expect(client.open).toBe(false)
})

test('while one views the client as somebody else, reminders are counted and wait', async () => {
  await startWith(1, 2)
  await client.act({ action: 'snooze', minutes: 10 })
  service.add({ id: 3, level: 'urgent' })
  await client.pass(1)
  const [spoken, shown] = [client.spoken.length, client.shown]

  // The inbox of the other view holds none of one's own.
  const own = service.messages.splice(0)
  service.add({ id: 4 })
  client.me = { ...ME, viewing_as: true, view_role: 'boss' }
  client.logIn()
  await client.pass(20)
  await client.reminders.speakUnreadSummary()
  expect(client).toMatchObject({ open: false, unread: 1, shown, spoken: { length: spoken + 1 } })
  expect(client.spoken.at(-1)).toBe('hushed')

  service.messages.splice(0, 1, ...own)
  client.me = ME
  client.logIn()
  await client.pass(1)
  expect(client).toMatchObject({ open: true, unread: 3, spoken: { length: spoken + 1 } })
  expect(client.ids()).toEqual([1, 2, 3])
})

test('follows whoever is signed in, and starts afresh for another person', () => {
  const calls: string[] = []
  const follow = createFollower({
    start: () => calls.push('start'),
    stop: () => calls.push('stop'),
    changeView: () => calls.push('view'),
  })
  const seen = (me: Me | null, loggedIn = true) => {
    calls.length = 0
    follow({ loggedIn, me, loginBusy: false })
    return calls.join(' ')
  }
  const asBoss = { ...ME, viewing_as: true, view_role: 'boss' }
  expect([null, ME, ME, asBoss, null, asBoss, ME].map((me) => seen(me))).toEqual([
    'start',
    'start',
    'start',
    'view start',
    'start',
    'start',
    'view start',
  ])
  expect(seen(null, false)).toBe('stop')
  expect(seen({ ...ME, person_no: 'P2' })).toBe('start')
})

test('nothing of one person reaches the next', async () => {
  await startWith(1, 2)
  await client.act({ action: 'snooze', minutes: 10 })
  service.add()
  await client.pass(1)
  // Each of these waits for the service while the person changes.
  const open: (() => void)[] = []
  service.answers = () =>
    new Promise((resolve) => {
      open.push(() => resolve(okResponse({ items: service.messages, unread_count: 3 })))
    })
  await client.pass(9)
  const waiting = [client.act({ action: 'ack' }), client.act({ action: 'snooze', minutes: 10 })]
  void client.reminders.speakUnreadSummary()
  await client.pass(0)
  client.logOut()
  const [asked, spoken] = [service.asked.length, client.spoken.length]
  expect(client).toMatchObject({ open: false, unread: 0 })

  open.forEach((settle) => settle())
  await client.pass(0)
  open.forEach((settle) => settle())
  await Promise.all(waiting)
  await client.pass(60)
  expect(client).toMatchObject({ open: false, unread: 0, shown: 2 })
  expect(client.spoken).toHaveLength(spoken)
  expect(service.asked).toHaveLength(asked)
  expect(vi.getTimerCount()).toBe(0)
})
