/*
 * Drives the popup's model with a fake clock and fake requests. Each test sets `view` and `reply`,
 * which are read only when a request is made, so they can be changed midway; `acts` records what
 * the page sent. Time passes through `pass`, which also lets pending promises run.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { systemTimers } from '../../../core/tools/timers'
import type { PopupAct, PopupLine, PopupReply, PopupView } from '../../../shared/popup'
import { barTitle, createPopupPage } from './popup_page'

const SECOND = 1000
const VIEW: PopupView = {
  brand: '岚禾百货·OA',
  total: 1,
  unreadCount: 1,
  urgent: false,
  tone: 'low',
  headline: null,
  focusId: 1,
  summaryOnly: false,
  lines: [],
}

let view: PopupView | null
let acts: PopupAct['action'][]
let reply: () => Promise<PopupReply>
let page: ReturnType<typeof createPopupPage>

beforeEach(() => {
  // Must come before the page is created, because `Date.now` is picked up there and has to be the
  // fake one.
  vi.useFakeTimers()
  view = VIEW
  acts = []
  reply = () => Promise.resolve({ ok: true, message: '' })
  page = createPopupPage({
    requests: {
      popupState: () => Promise.resolve(view),
      popupAct(act) {
        acts.push(act.action)
        return reply()
      },
    },
    timers: systemTimers,
    now: Date.now,
  })
})
afterEach(() => vi.useRealTimers())

const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * SECOND)

test('the popup hides after 20 seconds without new content, hovering or an open snooze choice', async () => {
  await page.load()
  await pass(20)
  // `splice(0)` also empties the list, so the later checks see only new actions.
  expect(acts.splice(0)).toEqual(['autohide'])

  await page.load()
  await pass(19)
  // Loading again at 19 seconds restarts the countdown, so the next 19 seconds pass without
  // hiding.
  await page.load()
  await pass(19)
  page.hover(true)
  await pass(60)
  page.hover(false)
  page.state.choosing = true
  await pass(60)
  page.state.choosing = false
  // The countdown began anew when the choice was closed: nothing happens after 19 seconds, and the
  // next one hides the popup.
  await pass(19)
  expect(acts).toEqual([])
  await pass(1)
  expect(acts).toEqual(['autohide'])
})

test("the popup doesn't hide automatically with an urgent reminder or without reminders", async () => {
  view = { ...VIEW, urgent: true }
  await page.load()
  await pass(60)
  // No reminders at all stops the countdown instead of restarting it.
  view = null
  await page.load()
  await pass(60)
  expect(acts).toEqual([])
})

test('a failed action shows the reason, and the buttons can be used again', async () => {
  await page.load()
  reply = () => Promise.resolve({ ok: false, message: '有 2 条没标成已读' })
  const sent = page.send({ action: 'ack' })
  // `busy` is set before the first await, so it can be seen while the request is still open.
  expect(page.state.busy).toBe(true)
  await sent
  expect(page.state).toMatchObject({ busy: false, error: '有 2 条没标成已读' })
  // The error on show holds the countdown, so a minute adds no `autohide`.
  await pass(60)
  expect(acts).toEqual(['ack'])

  reply = () => Promise.reject(new Error('refused'))
  await page.send({ action: 'ack' })
  expect(page.state).toMatchObject({ busy: false, error: expect.any(String) as string })
  await page.load()
  expect(page.state.error).toBeNull()

  // If newer reminders keep the popup open, the snooze choice is closed.
  reply = () => Promise.resolve({ ok: true, message: '' })
  page.state.choosing = true
  await page.send({ action: 'snooze', minutes: 10 })
  expect(page.state.choosing).toBe(false)
})

test('the title of the popup shows its priority', () => {
  expect(barTitle(null)).toBe('新提醒')
  expect(barTitle(VIEW)).toBe('低优先级提醒')
  expect(barTitle({ ...VIEW, urgent: true })).toBe('紧急提醒')
})

test('a reminder is marked as new for one minute', async () => {
  const line = (id: number, at: number): PopupLine => ({
    id,
    at,
    urgent: true,
    tone: 'high',
    text: { who: '', time: '', title: '', body: '' },
  })
  const start = Date.now()
  view = { ...VIEW, urgent: true, lines: [line(1, start - 30 * SECOND), line(2, start)] }
  await page.load()
  const fresh = () => view?.lines.filter(page.isFresh).map(({ id }) => id)
  expect(fresh()).toEqual([1, 2])
  await pass(30)
  expect(fresh()).toEqual([2])
  await pass(30)
  expect(fresh()).toEqual([])
  // With no new line left the clock update isn't scheduled again, and an urgent view has no
  // countdown.
  expect(vi.getTimerCount()).toBe(0)
})
