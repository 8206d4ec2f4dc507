/*
 * Drives `useReloads` with one fake load and counts the requests it makes. `open` sets up the load
 * inside an effect scope that stands in for an open screen, `after` performs an action and lets
 * the watchers settle, and `respond` answers the newest request. A load stays busy until it is
 * answered, so whether a test responds first decides if a trigger loads at once or waits.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick, reactive } from 'vue'
import type { EffectScope } from 'vue'
import { writeFailureText } from '../requests/write_failure'
import { store } from '../store'
import { createLoad } from './load'
import { failed, loaded } from './load_result'
import type { LoadResult } from './load_result'
import { useReloads } from './reloads'
import type { ReloadOptions } from './reloads'

let screen: EffectScope
beforeEach(() => {
  // Ten minutes before midnight in Shanghai, so that the new-day test can cross into 3 March by
  // advancing 20 minutes.
  vi.useFakeTimers({ now: Date.parse('2026-03-02T23:50:00+08:00') })
  store.shown = true
  screen = effectScope()
})
// The watchers observe the shared `store`, so a scope left running would react to the next test's
// changes.
afterEach(() => {
  screen.stop()
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/** A screen with one load, whose responses the test sends. */
function open(options?: ReloadOptions) {
  const view = reactive({ company: 'SH03' })
  const requests: ((now: LoadResult<string>) => void)[] = []
  screen.run(() => {
    const load = createLoad({
      scope: () => view.company,
      ask: () => new Promise<LoadResult<string>>((resolve) => requests.push(resolve)),
    })
    useReloads(load, options)
  })
  /** Runs `act` and resolves to the number of requests so far. */
  const after = async (act: () => void) => {
    // Watchers run in Vue's queue, not during `act`, so the count is read only after pending
    // promises and the next tick.
    act()
    await vi.advanceTimersByTimeAsync(0)
    await nextTick()
    return requests.length
  }
  const respond = (now: LoadResult<string> = loaded('x')) => after(() => requests.at(-1)?.(now))
  return { view, after, respond }
}

const pollInbox = () => (store.inboxPolls += 1)
const announceNewData = () => (store.pollTick += 1)

test('a load starts at once, and again when its scope changes, even during a running request', async () => {
  const { after, view, respond } = open()
  expect(await after(() => undefined)).toBe(1)
  // A scope change doesn't wait for the running request, whose answer would be for the old
  // company.
  expect(await after(() => (view.company = 'HQ'))).toBe(2)
  await respond()
  expect(await after(announceNewData)).toBe(2)
  expect(await after(pollInbox)).toBe(2)
})

test('a write without a response reloads the list at once and again after 15 seconds', async () => {
  const { after, respond } = open()
  await respond()
  const failWithoutResponse = () => void writeFailureText({ unanswered: true }, '没保存成')
  expect(await after(() => void writeFailureText({}, '没保存成'))).toBe(1)
  expect(await after(failWithoutResponse)).toBe(2)
  await respond()
  // The answer above matters: a load that was still busy would only be queued, and the count would
  // stay at 2.
  expect(await after(() => vi.advanceTimersByTime(20_000))).toBe(3)
})

test('new data during a running request cause one more load, after its response', async () => {
  const { after, respond } = open({ newerData: true })
  // Waiting loads are kept in a set, so three announcements queue the load once and the first
  // response triggers a single request.
  for (let times = 0; times < 3; times += 1) expect(await after(announceNewData)).toBe(1)
  expect(await respond()).toBe(2)
  expect(await respond()).toBe(2)
})

test('a hidden window reloads once, when it is shown', async () => {
  const { after, respond } = open({ newerData: true })
  await respond()
  store.shown = false
  await after(announceNewData)
  expect(await after(announceNewData)).toBe(1)
  expect(await after(() => (store.shown = true))).toBe(2)
})

test('a hidden window with a changed scope loads once when it is shown, even if new data arrive then', async () => {
  const { after, view, respond } = open({ newerData: true })
  await respond()
  store.shown = false
  await after(() => (view.company = 'HQ'))
  const both = () => {
    store.shown = true
    announceNewData()
  }
  // The watcher for new data runs first and takes the load off the waiting set, so the later
  // `shown` watcher finds nothing. In the opposite order the new data would queue the busy load,
  // and the response below would bring a third request.
  expect(await after(both)).toBe(2)
  expect(await respond()).toBe(2)
})

test('a failed load is retried at each inbox poll until it succeeds', async () => {
  const { after, respond } = open()
  await respond(failed('数据服务暂时不可用'))
  expect(await after(pollInbox)).toBe(2)
  await respond(failed('数据服务暂时不可用'))
  expect(await after(pollInbox)).toBe(3)
  // The next poll comes before the response.
  expect(await after(pollInbox)).toBe(3)
  // A poll during a running request isn't queued, so this success causes no further load.
  expect(await respond()).toBe(3)
  expect(await after(pollInbox)).toBe(3)
})

test('a new day reloads the data at the next inbox poll', async () => {
  const { after, respond } = open({ newDay: true })
  await respond()
  expect(await after(pollInbox)).toBe(1)
  vi.advanceTimersByTime(20 * 60_000)
  expect(await after(pollInbox)).toBe(2)
  await respond()
  // The poll after midnight also stored the new date, so the same day doesn't count as new twice.
  expect(await after(pollInbox)).toBe(2)
})

test('a closed screen doesn’t reload', async () => {
  const { after, respond } = open({ newerData: true })
  await respond()
  screen.stop()
  expect(await after(announceNewData)).toBe(1)
})
