/** Tests reminders from the poll to the popup and its buttons, with fake timers. */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { DEFAULT_FOCUS } from '../../core/focus'
import { readMessage } from '../../core/unread_reminder'
import { VIEW_READ_ONLY } from '../../core/view_as'
import type { ApiResult, Me } from '../../shared/records'
import { okResponse, errorResponse } from '../../shared/testing'
import { pickNew } from './inbox_poller'
import { createFollower } from './reminders'
import { createClient, ME, MINUTE } from './testing'

/**
 * Months count from zero in this constructor, so this is 4 May, 12:00 local time. Spoken texts
 * carry the time: after passes of 30, 1 and 1 minutes the first test expects '12:32 10'.
 */
const NOON = new Date(2026, 4, 4, 12)

let client = createClient()
let { service } = client

/**
 * The messages are in the inbox before the login, so the first poll already finds them. Passing 0
 * minutes lets that poll finish without moving the clock.
 */
async function startWith(...ids: number[]) {
  ids.forEach((id) => service.add({ id }))
  client.logIn()
  await client.pass(0)
}

beforeEach(() => {
  // The clock is faked before the client is built, so that nothing in the client starts out on
  // real time.
  vi.useFakeTimers({ now: NOON })
  client = createClient()
  service = client.service
})
afterEach(() => {
  // The client logs out while the fake timers are still installed, so the notifier stops on the
  // same clock on which it was started.
  client.logOut()
  vi.useRealTimers()
})

test('a new reminder is shown, counted, read aloud and reported as delivered, each once', async () => {
  await startWith(7)
  expect(client).toMatchObject({ open: true, unread: 1, spoken: ['12:00 7'] })
  // The list must contain this exact entry, so method, path and JSON body are checked together.
  expect(service.requests).toContain(
    'POST /api/hub/inbox/delivered {"ids":[7],"channels":[{"id":7,"channel":"popup","status":"sent"}]}',
  )
  // Message 7 stays unread during these 30 minutes, so each poll can find it again, and none may
  // announce it twice.
  await client.pass(30)
  expect(client).toMatchObject({ shown: 1, spoken: ['12:00 7'] })

  service.add({ id: 9 })
  service.add({ id: 8 })
  await client.pass(1)
  expect(client.ids()).toEqual([7, 8, 9])
  // The count is that of the popup, which still holds 7, and not that of the new batch, which has
  // only 8 and 9.
  expect(client.spoken.at(-1)).toBe('3 条')
  // A reminder that doesn't pop up is read aloud on its own, not in a summary.
  service.add({ id: 10, popup: false })
  await client.pass(1)
  expect(client.spoken.at(-1)).toBe('12:32 10')
})

test('acknowledging the popup marks its reminders as read, and responds to those of the work plan', async () => {
  await startWith(1, 2)
  service.add({ source: 'plan' })
  // To reach 31, the acknowledgement has to get past an entry that isn't an object and a cancelled
  // reminder for the same message 3.
  service.reminders = [
    'no record',
    { id: 30, status: 'cancelled', hub_message_id: 3 },
    { id: 31, status: 'escalated', hub_message_id: 3 },
  ]
  await client.pass(1)
  expect(await client.act({ action: 'ack' })).toEqual({ ok: true, message: '已标为已读' })
  await client.pass(0)
  expect(client).toMatchObject({ open: false, unread: 0 })
  // Emptying the popup also stops its sounds, and the test client logs that stop as an entry in
  // `spoken`.
  expect(client.spoken.at(-1)).toBe('stopped')
  expect(service.requests).toContain('POST /api/plan/reminders/31/respond')
})

test("if some reminders can't be marked as read, the popup stays open for another try", async () => {
  await startWith(1, 2, 3)
  const refusals = [0, 503, 404]
  // The three read requests get 0, 503 and 404 in turn. The reply counts two failures, so a 404 is
  // taken as settled: trying again couldn't mark a message that is gone. Where `respond` gives
  // null, the service answers as usual.
  service.respond = ({ path }) =>
    path.endsWith('/read') ? errorResponse(refusals.shift() ?? 200) : null
  expect(await client.act({ action: 'ack' })).toEqual({
    ok: false,
    message: '有 2 条没标成已读，请检查网络后再点一次',
  })
  expect(client.open).toBe(true)
  service.respond = null
  expect((await client.act({ action: 'ack' })).ok).toBe(true)
  expect(client.open).toBe(false)
})

test('acknowledging while viewing the client as somebody else reports that the view is read-only', async () => {
  client.me = { ...ME, read_only: true }
  await startWith(1)
  // Only POST requests are refused, so the polls still succeed and can fill the popup.
  service.respond = ({ method }) => (method === 'POST' ? errorResponse(403) : null)
  expect(await client.act({ action: 'ack' })).toEqual({ ok: false, message: VIEW_READ_ONLY })
  expect(client.open).toBe(true)
  // In the person's own view another click wouldn't help, so the popup closes despite the 403.
  client.me = ME
  // No new login event is needed after the change of `me`, because `isReadOnly` in
  // `setUpReminders` reads the session state whenever it is called.
  expect((await client.act({ action: 'ack' })).ok).toBe(true)
})

test('a reminder that arrives while others are acknowledged or snoozed stays in the popup', async () => {
  // The list of plan reminders takes three minutes and then fails, which keeps each click waiting
  // long enough for polls to add another reminder meanwhile.
  service.respond = ({ path }) =>
    path === '/api/plan/reminders'
      ? new Promise((resolve) => setTimeout(() => resolve(errorResponse(500)), 3 * MINUTE))
      : null
  service.add({ source: 'plan' })
  await startWith()
  for (const action of [{ action: 'ack' }, { action: 'snooze', minutes: 60 }]) {
    // The click isn't awaited yet: its response depends on the fake clock, which moves only in the
    // `pass` below, so awaiting it here would hang.
    const click = client.act(action)
    const id = service.add({ source: 'plan' })
    await client.pass(3)
    // Both actions succeed despite the 500, since neither depends on the plan service alone.
    expect((await click).ok).toBe(true)
    await client.pass(0)
    expect(client.ids()).toEqual([id])
    // The two numbers can differ from the length of the popup. After the second round it lists one
    // reminder, but two are unread, because the snoozed one is only hidden.
    expect(client.popup?.unreadCount).toBe(service.unread().length)
  }
})

test('reminders read in the message centre leave the popup, and its counts are updated', async () => {
  await startWith(1, 2)
  service.add({ id: 3, level: 'urgent' })
  await client.pass(1)
  service.read(2)
  await client.pass(1)
  // Of 1, 2 and 3 only 2 was read, so the urgent 3 still marks the whole popup as urgent. Once 3
  // is read too, that mark has to go.
  expect(client.popup).toMatchObject({ total: 2, unreadCount: 2, urgent: true })
  service.read(3)
  service.add({ id: 4 })
  await client.pass(1)
  expect(client.popup).toMatchObject({ total: 2, urgent: false })
  // Only 4 is new, but it joins 1 in the popup, so the voice gives the total of 2.
  expect(client.spoken.at(-1)).toBe('2 条')

  // Only the newest 50 unread messages are loaded, so a missing older one may still be unread.
  Array.from({ length: 50 }, () => service.add({ id: service.messages.length + 1, popup: false }))
  // The new messages have the ids 5 to 54 and fill the response, so both 1, which is unread, and
  // 4, which is now read, are missing from it. The popup can't tell them apart and keeps both,
  // while the unread count is exact: 50 new ones and message 1 make 51.
  service.read(4)
  await client.pass(1)
  expect(client.popup).toMatchObject({ total: 2, unreadCount: 51 })
  // A response without any valid message doesn't prove that the reminders were read either.
  service.respond = () => okResponse({ items: [{}, null], unread_count: 2 })
  await client.pass(1)
  expect(client.open).toBe(true)
  service.respond = null
  // With nothing left unread, the response is no longer cut off at 50, so a missing message now
  // does count as read.
  for (const { id } of service.messages) service.read(id)
  await client.pass(1)
  expect(client.open).toBe(false)
})

test('a snoozed reminder that is still unread comes back on time, without a sound', async () => {
  // The reply names a clock time, so the start is fixed together with its offset: 09:50 plus 30
  // minutes gives 10:20.
  vi.setSystemTime('2026-05-04T09:50:00+08:00')
  await startWith(1, 2)
  expect(await client.act({ action: 'snooze', minutes: 30 })).toEqual({
    ok: true,
    message: '好的，30 分钟后（10:20）再提醒你',
  })
  expect(client.open).toBe(false)
  // Counted after the snooze, so that a stop logged when the popup closed isn't mistaken for a
  // sound on its return.
  const soundCount = client.spoken.length
  service.read(1)
  // One minute short of the 30, the popup must still be closed; the next minute brings it back.
  await client.pass(29)
  expect(client.open).toBe(false)
  await client.pass(1)
  expect(client).toMatchObject({ open: true, shown: 2, spoken: { length: soundCount } })
  expect(client.ids()).toEqual([2])
})

// Each row has a name, the events during the snooze, and the minutes until the reminder is
// expected back, or null if it must stay away. The snooze takes 10 minutes, and in every row that
// time runs out before `until` has finished.
test.each<[string, back: () => Promise<void>, after: number | null]>([
  [
    'a snoozed reminder comes back once a failing service works again',
    async () => {
      service.respond = () => errorResponse(0)
      await client.pass(15)
      // This request succeeds, but its body isn't an inbox, so it can't confirm that the reminder
      // is still unread.
      service.respond = () => okResponse('<html>')
      await client.pass(5)
      service.respond = null
    },
    1,
  ],
  [
    'a snoozed reminder comes back after the computer has slept past its time',
    async () => {
      // Two of the ten minutes pass normally and the rest during the sleep. The popup is still
      // closed on waking and opens within the next minute.
      await client.pass(2)
      client.sleep(60)
    },
    1,
  ],
  [
    'a snoozed reminder that is read while the service fails does not come back',
    async () => {
      service.respond = () => errorResponse(0)
      await client.pass(15)
      // The message is read before the service recovers, so the first good response no longer has
      // it as unread.
      service.read(1)
      service.respond = null
    },
    null,
  ],
])('%s', async (_, until, after) => {
  await startWith(1)
  await client.act({ action: 'snooze', minutes: 10 })
  await until()
  expect(client.open).toBe(false)
  // For null there is no moment to wait for, so half an hour without a popup stands as proof.
  await client.pass(after ?? 30)
  expect(client.ids()).toEqual(after === null ? [] : [1])
})

test('a snoozed reminder due during focus mode joins the next popup, if it is still unread', async () => {
  await startWith(1, 2)
  await client.act({ action: 'snooze', minutes: 10 })
  // Focus mode lasts until 12:20. The snooze ends inside it, at 12:10, so the reminders are kept
  // without opening a window. The passes of 19 and 2 minutes lead to 12:21, just after its end.
  client.focus = { ...DEFAULT_FOCUS, until: Date.now() + 20 * MINUTE }
  await client.pass(19)
  expect(client.open).toBe(false)
  service.read(1)
  service.add({ id: 5 })
  await client.pass(2)
  expect(client.ids()).toEqual([2, 5])
  expect(client.spoken.at(-1)).toBe('2 条')
})

test('plan reminders are snoozed by the service, or by the client if the service fails', async () => {
  service.add({ source: 'plan' })
  service.add({ source: 'plan' })
  service.reminders = [
    { id: 11, status: 'sent', hub_message_id: 1 },
    { id: 12, status: 'pending', hub_message_id: 2 },
  ]
  // Reminder 11 is snoozed by the service, but the request for 12 fails, so the client has to time
  // message 2 itself. That is why only 2 returns below: bringing back 1 is up to the service.
  service.respond = ({ path }) => (path.includes('/12/snooze') ? errorResponse(500) : null)
  await startWith()
  await client.act({ action: 'snooze', minutes: 10 })
  expect(service.requests).toContain('POST /api/plan/reminders/11/snooze {"minutes":10}')
  await client.pass(10)
  expect(client.ids()).toEqual([2])
})

test('the popup is emptied when it opens the inbox, hides or closes, and it refuses unknown actions', async () => {
  await startWith(1, 4)
  // A snooze of 15 minutes is refused, unlike the 10, 30 and 60 used in other tests, and the popup
  // stays as it was.
  expect(await client.act({ action: 'snooze', minutes: 15 })).toMatchObject({ ok: false })
  expect(await client.act(null)).toMatchObject({ ok: false })
  await client.act({ action: 'view' })
  await client.act({ action: 'view' })
  // The first click opens message 4 and empties the popup. The second finds no reminder to point
  // to, so it opens the inbox with null.
  expect(client).toMatchObject({ opened: [4, null], open: false })
  service.add({ id: 5 })
  await client.pass(1)
  const soundCount = client.spoken.length
  await client.act({ action: 'autohide' })
  // Hiding differs from closing here: it leaves the sound playing, so no stop is logged.
  expect(client).toMatchObject({ open: false, spoken: { length: soundCount } })

  service.add({ id: 6 })
  await client.pass(1)
  // Closing the window itself must empty the popup as well, or 6 would reappear next to 7.
  client.closeWindow()
  service.add({ id: 7 })
  await client.pass(1)
  expect(client.ids()).toEqual([7])
})

test('40 unread messages at startup give one summary popup, and a later one is shown on its own', async () => {
  await startWith(...Array.from({ length: 40 }, (_, index) => index + 1))
  await client.pass(60)
  expect(client).toMatchObject({ shown: 1, unread: 40, spoken: ['40 条'] })
  // All 40 arrive in one batch, far above the gate's limit of 3 in five minutes, so they are
  // counted but not listed.
  expect(client.popup).toMatchObject({ total: 40, summaryOnly: true, lines: [] })
  // The person hasn't seen the single reminders, so acknowledging the summary only closes it, and
  // all 40 stay unread.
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
  // Message 41 had a line of its own and was marked as read; the 40 from the summary were not
  // touched.
  expect(service.unread()).toHaveLength(40)
})

test('the spoken summary after focus mode counts all unread messages, not only the first 50', async () => {
  client.focus = { ...DEFAULT_FOCUS, until: Date.now() + 20 * MINUTE }
  await startWith(...Array.from({ length: 60 }, (_, index) => index + 1))
  await client.reminders.speakUnreadSummary()
  // The whole list is compared, so this also shows that nothing was spoken while focus mode was
  // on.
  expect(client.spoken).toEqual(['60 条'])
})

test('after the system clock has jumped, reminders are neither repeated nor delayed', async () => {
  await startWith(1)
  // `sleep` takes minutes, hence the factor 60. The clock jumps from noon to about 20:00, back to
  // 19:00, and on to 19:00 the next day. After each jump the old reminders must stay silent, and a
  // new one must appear within a minute.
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

test('after failed and malformed responses, polling continues and announces new reminders', async () => {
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
  // Each poll uses up one bad response. When none is left, `shift` gives undefined, which becomes
  // null, and the service answers as usual.
  service.respond = ({ path }) => (path === '/api/hub/inbox' ? (bad.shift()?.() ?? null) : null)
  await startWith(1)
  // Twenty minutes are enough for all eight bad responses, including the one that takes five
  // minutes, and for a good poll after them.
  await client.pass(20)
  expect(client).toMatchObject({ shown: 1, unread: 1 })
  expect(client.warnings[0]).toBe('消息中心轮询失败：网络连接失败，请稍后重试')
  // This warning belongs to the third response: the request succeeded, but its body was null.
  expect(client.warnings[2]).toBe('消息中心轮询失败：消息中心返回格式不对')
})

test('if the popup fails to open, its reminders are shown in the next popup', async () => {
  client.broken = true
  await startWith(1)
  expect(client.warnings).toEqual(['提醒弹窗显示失败：no window'])
  expect(client.spoken).toEqual(['12:00 1'])
  // Delivery may be reported only for a popup that really opened, even though the reminder was
  // read aloud.
  expect(service.requests.join()).not.toContain('delivered')
  client.broken = false
  service.add()
  // `add` stores reminder 1 before the window is opened, and a failed `show` doesn't remove it, so
  // it is still there when 2 arrives.
  await client.pass(1)
  expect(client.ids()).toEqual([1, 2])
})

test('the inbox is polled with one request at a time, and not at all before login', async () => {
  const polls = () => service.requests.filter((row) => row === 'GET /api/hub/inbox').length
  await client.reminders.pollNow()
  expect(polls()).toBe(0)

  let respond: (result: ApiResult) => void = () => undefined
  service.respond = () => new Promise((resolve) => (respond = resolve))
  client.logIn()
  // The request from the login is still open, so this call sends none, and it returns without
  // waiting for the other.
  await client.reminders.pollNow()
  expect(polls()).toBe(1)
  respond(errorResponse(500))
  await client.pass(0)
  // Another login event for the same person doesn't trigger a poll.
  client.logIn()
  expect(polls()).toBe(1)
  // Not awaited, because nobody answers this request and the test would hang.
  void client.reminders.pollNow()
  expect(polls()).toBe(2)
})

test('reminders are only counted until the signed-in person is known, then announced', async () => {
  client.isKnown = false
  await startWith(1)
  await client.pass(1)
  // `isOwnInbox` is false as long as `knowsMe` is, so the message counts as unread but must not be
  // used up as announced.
  expect(client).toMatchObject({ unread: 1, shown: 0, spoken: [] })
  client.isKnown = true
  client.logIn()
  await client.pass(0)
  expect(client.shown).toBe(1)
})

test('an old unread message is announced only once, even with 2,000 newer ones', () => {
  const old = [1, 2].map((id) => readMessage({ id, read_at: null })).filter((item) => item !== null)
  // The set holds 2 to 2001, so of the two old messages only 1 is new. Adding it makes 2,001 ids,
  // and the one dropped is 3: the lowest that isn't in the inbox. Dropping 1 or 2 instead would
  // announce them again at the next poll.
  const announced = new Set(Array.from({ length: 2000 }, (_, index) => index + 2))
  const first = pickNew(old, announced)
  expect(first.fresh.map(({ id }) => id)).toEqual([1])
  expect([...first.notified].sort((a, b) => a - b).slice(0, 3)).toEqual([1, 2, 4])
  expect(pickNew(old, first.notified).fresh).toEqual([])
})

test('with more than 50 unread messages, reading some does not announce older ones', async () => {
  await startWith(...Array.from({ length: 80 }, (_, index) => index + 1))
  await client.act({ action: 'close' })
  // Only 31 to 80 are loaded at first. Reading 80 makes room for 30, then 79 for 29 and 78 for 28.
  // These are new to the client but older than what it has announced, so they must stay silent.
  for (const id of [80, 79, 78]) {
    service.read(id)
    await client.pass(1)
  }
  expect(client).toMatchObject({ open: false, shown: 1, spoken: ['50 条', 'stopped'] })
  service.add({ id: 81 })
  await client.pass(1)
  expect(client.ids()).toEqual([81])
})

test('the popup does not hide automatically while the screen is locked', async () => {
  await startWith(1)
  client.locked = true
  // Nobody can see the popup behind a locked screen, so the request to hide it has no effect until
  // the screen is unlocked.
  await client.act({ action: 'autohide' })
  expect(client.open).toBe(true)
  client.locked = false
  await client.act({ action: 'autohide' })
  expect(client.open).toBe(false)
})

test('reminders are held back while the user views the client as somebody else', async () => {
  await startWith(1, 2)
  await client.act({ action: 'snooze', minutes: 10 })
  service.add({ id: 3, level: 'urgent' })
  await client.pass(1)
  const [spoken, shown] = [client.spoken.length, client.shown]

  // While viewing as somebody else, the inbox has none of the person's own messages.
  const own = service.messages.splice(0)
  service.add({ id: 4 })
  client.me = { ...ME, viewing_as: true, view_role: 'boss' }
  client.logIn()
  // The snooze of 1 and 2 ends during these 20 minutes, but they belong to the other view and must
  // not open a popup here.
  await client.pass(20)
  await client.reminders.speakUnreadSummary()
  // The one extra entry in `spoken` is the stop logged when the view changed; neither message 4
  // nor the summary is read aloud.
  expect(client).toMatchObject({ open: false, unread: 1, shown, spoken: { length: spoken + 1 } })
  expect(client.spoken.at(-1)).toBe('stopped')

  // Replaces message 4 with the person's own three, as the inbox is theirs again.
  service.messages.splice(0, 1, ...own)
  client.me = ME
  client.logIn()
  await client.pass(1)
  // All three return without a new sound: the two snoozed ones and 3, which was in the popup when
  // the view changed.
  expect(client).toMatchObject({ open: true, unread: 3, spoken: { length: spoken + 1 } })
  expect(client.ids()).toEqual([1, 2, 3])
})

test('the notifier starts at login, stops at logout, and is called when the user starts or stops viewing the client as somebody else', () => {
  const calls: string[] = []
  const follow = createFollower({
    start: () => calls.push('start'),
    stop: () => calls.push('stop'),
    changeView: () => calls.push('view'),
  })
  const callsFor = (me: Me | null, loggedIn = true) => {
    calls.length = 0
    follow({ loggedIn, me, loginBusy: false })
    return calls.join(' ')
  }
  const asBoss = { ...ME, viewing_as: true, view_role: 'boss' }
  // The listener remembers the last known person, so the order matters. The null after `asBoss`
  // doesn't clear that view, and the next `asBoss` is therefore no change. The arrow function in
  // `map` is needed too: passed directly, `callsFor` would take the index 0 as `loggedIn`.
  expect([null, ME, ME, asBoss, null, asBoss, ME].map((me) => callsFor(me))).toEqual([
    'start',
    'start',
    'start',
    'view start',
    'start',
    'start',
    'view start',
  ])
  expect(callsFor(null, false)).toBe('stop')
  // The logout cleared the remembered person, so P2 counts as a first login and causes no extra
  // stop.
  expect(callsFor({ ...ME, person_no: 'P2' })).toBe('start')
})

test('after logout, pending responses and snoozed reminders have no effect', async () => {
  await startWith(1, 2)
  await client.act({ action: 'snooze', minutes: 10 })
  service.add()
  await client.pass(1)
  // These requests are still waiting for a response at logout.
  const open: (() => void)[] = []
  service.respond = () =>
    new Promise((resolve) => {
      open.push(() => resolve(okResponse({ items: service.messages, unread_count: 3 })))
    })
  // With the minute before, this makes 10 minutes, so the snooze is due while the polls get no
  // answer.
  await client.pass(9)
  const waiting = [client.act({ action: 'ack' }), client.act({ action: 'snooze', minutes: 10 })]
  void client.reminders.speakUnreadSummary()
  await client.pass(0)
  client.logOut()
  // Counted after the logout, which may log a stop itself.
  const [requestCount, soundCount] = [service.requests.length, client.spoken.length]
  expect(client).toMatchObject({ open: false, unread: 0 })

  open.forEach((settle) => settle())
  await client.pass(0)
  // The second round answers requests that the first answers may have led to, so the wait below
  // can't hang. Resolving a promise again has no effect.
  open.forEach((settle) => settle())
  await Promise.all(waiting)
  await client.pass(60)
  expect(client).toMatchObject({ open: false, unread: 0, shown: 2 })
  expect(client.spoken).toHaveLength(soundCount)
  expect(service.requests).toHaveLength(requestCount)
  // A timer left over here would keep running after the logout.
  expect(vi.getTimerCount()).toBe(0)
})
