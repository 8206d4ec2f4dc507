/** The whole way of a reminder, from the service to the popup and back, on a clock of its own. */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { DEFAULT_FOCUS, focusAllows } from '../../core/focus'
import { DEFAULT_LOCAL_BEHAVIOR } from '../../core/local_behavior'
import { systemTimers } from '../../core/tools/timers'
import { readMessage } from '../../core/unread_reminder'
import { parseAct } from '../../shared/popup'
import type { ApiRequest, ApiResult, Me } from '../../shared/records'
import { pickNew } from './inbox_poller'
import { createNotifier } from './notifier'
import { createPopupActions } from './popup_actions'
import { createFollower } from './shell_reminders'

const MINUTE = 60_000
const NOON = new Date(2026, 4, 4, 12)
const ME: Me = { person_no: 'P1', name: '李敏', roles: [] }

interface Sample {
  id: number
  title: string
  read_at: string | null
  [field: string]: unknown
}

const answer = (status: number, data: unknown = null): ApiResult => ({
  ok: status >= 200 && status < 300,
  status,
  data,
  error: status === 0 ? '网络连接失败，请稍后重试' : null,
  noAudioReason: null,
})

/** A service that holds the messages of one person. */
function createService() {
  const messages: Sample[] = []
  const asked: string[] = []
  const unread = () => messages.filter(({ read_at }) => read_at === null)
  const service = {
    messages,
    asked,
    reminders: [] as unknown[],
    /** Set by a test that wants the next answers to be others. */
    answers: null as ((request: ApiRequest) => ApiResult | Promise<ApiResult> | null) | null,
    send(...ids: number[]) {
      messages.push(...ids.map((id) => ({ id, title: `提醒 ${id}`, read_at: null })))
    },
    async request(request: ApiRequest): Promise<ApiResult> {
      const { method, path, params, body } = request
      asked.push(`${method} ${path}${body === undefined ? '' : ` ${JSON.stringify(body)}`}`)
      const other = await service.answers?.(request)
      if (other) return other
      if (path === '/api/hub/inbox') {
        const below = Number(params?.before_id ?? Infinity)
        const items = unread().filter(({ id }) => id < below)
        items.sort((a, b) => b.id - a.id)
        return answer(200, { items: items.slice(0, 50), unread_count: unread().length })
      }
      if (path === '/api/plan/reminders') return answer(200, { items: service.reminders })
      const read = /messages\/(\d+)\/read$/.exec(path)
      for (const message of messages) if (message.id === Number(read?.[1])) message.read_at = 'now'
      return answer(200)
    },
  }
  return service
}

function createClient() {
  const service = createService()
  const client = {
    service,
    /** It is certain whose messages come. */
    known: true,
    focus: DEFAULT_FOCUS,
    unread: -1,
    /** No window can be opened. */
    broken: false,
    /** Whether the popup is open, how often it was shown, and what was unread at each refresh. */
    open: false,
    shown: 0,
    refreshed: [] as number[],
    opened: [] as (number | null)[],
    spoken: [] as string[],
    warnings: [] as string[],
    ids: () => actions.state()?.items.map(({ id }) => id) ?? [],
  }
  const notifier = createNotifier(
    { poll_interval_seconds: 60 },
    {
      knowsMe: () => client.known,
      ensureMe: () => Promise.resolve(),
      api: service,
    },
    {
      enqueue: (items, clock, total) =>
        client.spoken.push(`${clock} ${items.map(({ id }) => id).join()} of ${total}`),
      enqueueBeep: () => client.spoken.push('beep'),
      dismiss: () => client.spoken.push('hushed'),
      reset: () => undefined,
    },
    () => client.focus,
    () => DEFAULT_LOCAL_BEHAVIOR,
    (count) => (client.unread = count),
    {
      timers: systemTimers,
      now: Date.now,
      showPopup() {
        if (client.broken) throw new Error('no window')
        client.open = true
        client.shown += 1
      },
      closePopup: () => (client.open = false),
      sendUnread: () => undefined,
      warn: (text) => client.warnings.push(text),
    },
  )
  const actions = createPopupActions({
    request: service.request,
    loggedIn: () => true,
    polledModel: notifier.popupModel,
    takeOut: notifier.takeFromPopup,
    dismiss: notifier.dismissPopup,
    hide: notifier.hidePopup,
    allowShow: (urgent) => focusAllows(client.focus, Date.now(), urgent),
    show: notifier.showPopup,
    refresh: () => client.refreshed.push(notifier.unreadCount()),
    openMain: (focusId) => client.opened.push(focusId),
    pollNow: notifier.pollNow,
    timers: systemTimers,
    now: Date.now,
  })
  notifier.onStop(actions.reset)
  return { notifier, actions, client }
}

let { notifier, actions, client } = createClient()
const act = (raw: unknown) => actions.act(parseAct(raw))
const pass = (minutes: number) => vi.advanceTimersByTimeAsync(minutes * MINUTE)

async function startWith(...ids: number[]) {
  client.service.send(...ids)
  notifier.start()
  await pass(0)
}

beforeEach(() => {
  vi.useFakeTimers({ now: NOON })
  ;({ notifier, actions, client } = createClient())
})
afterEach(() => {
  notifier.stop()
  vi.useRealTimers()
})

test('a new reminder pops up, counts, speaks and is reported, once', async () => {
  await startWith(7)
  expect(client).toMatchObject({ open: true, unread: 1, spoken: ['12:00 7 of 1'] })
  expect(client.service.asked).toContain(
    'POST /api/hub/inbox/delivered {"ids":[7],"channels":[{"id":7,"channel":"popup","status":"sent"}]}',
  )
  await pass(30)
  expect(client).toMatchObject({ shown: 1, spoken: ['12:00 7 of 1'] })

  client.service.send(9, 8)
  await pass(1)
  expect(client.ids()).toEqual([7, 8, 9])
  expect(client.spoken.at(-1)).toBe('12:31 8,9 of 3')
})

test('acknowledging reads the reminders and answers the plan', async () => {
  await startWith(1, 2)
  client.service.messages.push({ id: 3, title: '盘点', source: 'plan', read_at: null })
  client.service.reminders = [
    'no record',
    { id: 30, status: 'cancelled', hub_message_id: 3 },
    { id: 31, status: 'escalated', hub_message_id: 3 },
  ]
  await pass(1)
  expect(await act({ action: 'ack' })).toEqual({ ok: true, message: '已标为已读' })
  await pass(0)
  expect(client).toMatchObject({ open: false, unread: 0 })
  expect(client.spoken.at(-1)).toBe('hushed')
  expect(client.service.asked).toContain('POST /api/plan/reminders/31/respond')
})

test('a popup stays open for a second try when the service can not be reached', async () => {
  await startWith(1, 2, 3)
  const refusals = [0, 503, 404]
  client.service.answers = ({ path }) =>
    path.endsWith('/read') ? answer(refusals.shift() ?? 200) : null
  expect(await act({ action: 'ack' })).toEqual({
    ok: false,
    message: '有 2 条没标成已读，请检查网络后再点一次',
  })
  expect(client.open).toBe(true)
  expect((await act({ action: 'ack' })).ok).toBe(true)
  expect(client.open).toBe(false)
})

test('a reminder that arrives during a click stays', async () => {
  client.service.answers = ({ path }) =>
    path === '/api/plan/reminders'
      ? new Promise((resolve) => setTimeout(() => resolve(answer(500)), 3 * MINUTE))
      : null
  const plan = (id: number) => ({ id, title: `盘点 ${id}`, source: 'plan', read_at: null })
  client.service.messages.push(plan(1))
  await startWith()
  for (const [index, action] of [{ action: 'ack' }, { action: 'snooze', minutes: 60 }].entries()) {
    const click = act(action)
    client.service.messages.push(plan(index + 2))
    await pass(3)
    expect((await click).ok).toBe(true)
    expect(client.ids()).toEqual([index + 2])
    expect(client.open).toBe(true)
  }
  expect(client.refreshed).toEqual([2, 1, 2])
})

test('a snoozed reminder comes back while it is unread, without a sound', async () => {
  vi.setSystemTime('2026-05-04T09:50:00+08:00')
  await startWith(1, 2)
  const said = client.spoken.length
  expect(await act({ action: 'snooze', minutes: 30 })).toEqual({
    ok: true,
    message: '好的，30 分钟后（10:20）再提醒你',
  })
  expect(client.open).toBe(false)
  await client.service.request({ method: 'POST', path: '/api/hub/messages/1/read' })
  await pass(29)
  expect(client.open).toBe(false)
  await pass(1)
  expect(client).toMatchObject({ open: true, shown: 2 })
  expect(client.ids()).toEqual([2])
  expect(client.spoken.slice(said)).toEqual(['hushed'])

  // Focus mode keeps it for the next popup.
  await act({ action: 'snooze', minutes: 10 })
  client.focus = { ...DEFAULT_FOCUS, until: Date.now() + 20 * MINUTE }
  await pass(19)
  expect(client.open).toBe(false)
  client.service.send(5)
  await pass(2)
  expect(client.ids()).toEqual([2, 5])
})

test('the service snoozes what is planned; what it refuses is snoozed here', async () => {
  client.service.messages.push(
    { id: 1, title: '盘点', source: 'plan', read_at: null },
    { id: 2, title: '到货', source: 'plan', read_at: null },
  )
  client.service.reminders = [
    { id: 11, status: 'sent', hub_message_id: 1 },
    { id: 12, status: 'pending', hub_message_id: 2 },
  ]
  client.service.answers = ({ path }) => (path.includes('/12/snooze') ? answer(500) : null)
  await startWith()
  await act({ action: 'snooze', minutes: 10 })
  expect(client.service.asked).toContain('POST /api/plan/reminders/11/snooze {"minutes":10}')
  await pass(10)
  expect(client.ids()).toEqual([2])
})

test('opening, closing and hiding act at once; anything else is refused', async () => {
  await startWith(1, 4)
  expect(await act({ action: 'snooze', minutes: 15 })).toMatchObject({ ok: false })
  expect(await act(null)).toMatchObject({ ok: false })
  await act({ action: 'view' })
  await act({ action: 'view' })
  expect(client).toMatchObject({ opened: [4, null], open: false })
  client.service.send(5)
  await pass(1)
  const said = client.spoken.length
  await act({ action: 'autohide' })
  expect(client).toMatchObject({ open: false, spoken: { length: said } })
})

test('a week away gives one popup and one summary', async () => {
  await startWith(...Array.from({ length: 40 }, (_, index) => index + 1))
  await pass(60)
  expect(client).toMatchObject({ shown: 1, unread: 40, spoken: { length: 1 } })
  expect(actions.state()).toMatchObject({ total: 40, summaryOnly: true })
  expect(await act({ action: 'ack' })).toEqual({
    ok: true,
    message: '已关闭，没列出的提醒仍在消息中心',
  })
  await pass(60)
  expect(client).toMatchObject({ shown: 1, unread: 40 })
})

test('a clock that jumps announces nothing twice and holds nothing back', async () => {
  await startWith(1)
  for (const hours of [8, -1, 24]) {
    vi.setSystemTime(Date.now() + hours * 60 * MINUTE)
    await pass(2)
    expect(client.shown).toBe(client.service.messages.length)
    client.service.send(client.service.messages.length + 1)
    await pass(1)
    expect(client.shown).toBe(client.service.messages.length)
  }
  expect(client.spoken.at(-1)).toMatch(/ 4 of 4$/)
})

test('whatever the service answers, the next good answer is announced', async () => {
  const bad: (() => ApiResult | Promise<ApiResult>)[] = [
    () => answer(0),
    () => answer(500, 'oops'),
    () => answer(200, null),
    () => answer(200, { items: [], unread_count: '3' }),
    () => answer(200, { items: { 0: 1 }, unread_count: 3 }),
    () => answer(200, { items: [null, 4, 'x', {}, { id: '5' }, [6]], unread_count: 3 }),
    () => Promise.reject(new Error('broken')),
    () => new Promise((resolve) => setTimeout(() => resolve(answer(0)), 5 * MINUTE)),
  ]
  client.service.send(1)
  client.service.answers = ({ path }) =>
    path === '/api/hub/inbox' ? (bad.shift()?.() ?? null) : null
  notifier.start()
  await pass(20)
  expect(client).toMatchObject({ shown: 1, unread: 1 })
  expect(client.warnings[0]).toBe('消息中心轮询失败：网络连接失败，请稍后重试')
  expect(client.warnings[2]).toBe('消息中心轮询失败：消息中心返回格式不对')
})

test('a popup that can not be opened is made up for by the next one', async () => {
  client.broken = true
  await startWith(1)
  expect(client.warnings).toEqual(['提醒弹窗显示失败：no window'])
  expect(client.spoken).toEqual(['12:00 1 of 1'])
  expect(client.service.asked.join()).not.toContain('delivered')
  client.broken = false
  client.service.send(2)
  await pass(1)
  expect(client.ids()).toEqual([1, 2])
})

test('holds reminders back until it knows whose they are', async () => {
  client.known = false
  await startWith(1)
  await pass(1)
  expect(client).toMatchObject({ unread: 1, shown: 0, spoken: [] })
  client.known = true
  notifier.start()
  await pass(0)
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

test('follows whoever is signed in, and starts afresh for another person or view', () => {
  const calls: string[] = []
  const follow = createFollower({
    start: () => calls.push('start'),
    stop: () => calls.push('stop'),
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
    'stop start',
    'start',
    'start',
    'stop start',
  ])
  expect(seen(null, false)).toBe('stop')
  expect(seen({ ...ME, person_no: 'P2' })).toBe('start')
})

test('nothing of one person reaches the next', async () => {
  await startWith(1, 2)
  await act({ action: 'snooze', minutes: 10 })
  client.service.send(3)
  await pass(1)
  // Each of these waits for the service while the person changes.
  const open: (() => void)[] = []
  client.service.answers = () =>
    new Promise((resolve) => {
      open.push(() => resolve(answer(200, { items: client.service.messages, unread_count: 3 })))
    })
  await pass(9)
  const waiting = [act({ action: 'ack' }), act({ action: 'snooze', minutes: 10 })]
  void notifier.speakUnreadSummary()
  await pass(0)
  notifier.stop()
  const [asked, spoken] = [client.service.asked.length, client.spoken.length]
  expect(client).toMatchObject({ open: false, unread: 0 })

  open.forEach((settle) => settle())
  await pass(0)
  open.forEach((settle) => settle())
  await Promise.all(waiting)
  await pass(60)
  expect(client).toMatchObject({ open: false, unread: 0, shown: 2 })
  expect(client.spoken).toHaveLength(spoken)
  expect(client.service.asked).toHaveLength(asked)
  expect(actions.pending()).toBe(0)
})
