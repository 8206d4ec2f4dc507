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
  vi.useFakeTimers({ now: Date.parse('2026-03-02T23:50:00+08:00') })
  store.shown = true
  screen = effectScope()
})
afterEach(() => {
  screen.stop()
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/** A screen with one load, whose answers come when the test says so. */
function open(wishes?: ReloadOptions) {
  const view = reactive({ company: 'SH03' })
  const asked: ((now: LoadResult<string>) => void)[] = []
  screen.run(() => {
    const load = createLoad({
      scope: () => view.company,
      ask: () => new Promise<LoadResult<string>>((answer) => asked.push(answer)),
    })
    useReloads(load, wishes)
  })
  /** Lets things happen, and tells how often was asked so far. */
  const after = async (act: () => void) => {
    act()
    await vi.advanceTimersByTimeAsync(0)
    await nextTick()
    return asked.length
  }
  const answer = (now: LoadResult<string> = loaded('x')) => after(() => asked.at(-1)?.(now))
  return { view, after, answer }
}

const look = () => (store.inboxLooks += 1)
const news = () => (store.pollTick += 1)

test('reads at once, and again when other data are wanted, also past an answer under way', async () => {
  const { after, view, answer } = open()
  expect(await after(() => undefined)).toBe(1)
  expect(await after(() => (view.company = 'HQ'))).toBe(2)
  await answer()
  expect(await after(news)).toBe(2)
  expect(await after(look)).toBe(2)
})

test('what may have been created without an answer is looked for now and a little later', async () => {
  const { after, answer } = open()
  await answer()
  const doubtful = () => void writeFailureText({ unanswered: true }, '没保存成')
  expect(await after(() => void writeFailureText({}, '没保存成'))).toBe(1)
  expect(await after(doubtful)).toBe(2)
  await answer()
  expect(await after(() => vi.advanceTimersByTime(20_000))).toBe(3)
})

test('news wait for the answer under way, and all of them bring one more read', async () => {
  const { after, answer } = open({ newerData: true })
  for (let times = 0; times < 3; times += 1) expect(await after(news)).toBe(1)
  expect(await answer()).toBe(2)
  expect(await answer()).toBe(2)
})

test('a hidden window reads once, when it is shown', async () => {
  const { after, answer } = open({ newerData: true })
  await answer()
  store.shown = false
  await after(news)
  expect(await after(news)).toBe(1)
  expect(await after(() => (store.shown = true))).toBe(2)
})

test('what was due in a hidden window is read once with the news that waited', async () => {
  const { after, view, answer } = open({ newerData: true })
  await answer()
  store.shown = false
  await after(() => (view.company = 'HQ'))
  const both = () => {
    store.shown = true
    news()
  }
  expect(await after(both)).toBe(2)
  expect(await answer()).toBe(2)
})

test('while a failure stands, each look into the inbox reads again', async () => {
  const { after, answer } = open()
  await answer(failed('数据服务暂时不可用'))
  expect(await after(look)).toBe(2)
  await answer(failed('数据服务暂时不可用'))
  expect(await after(look)).toBe(3)
  await answer()
  expect(await after(look)).toBe(3)
})

test('another day is noticed with the next look', async () => {
  const { after, answer } = open({ newDay: true })
  await answer()
  expect(await after(look)).toBe(1)
  vi.advanceTimersByTime(20 * 60_000)
  expect(await after(look)).toBe(2)
  await answer()
  expect(await after(look)).toBe(2)
})

test('a closed screen reads nothing more', async () => {
  const { after, answer } = open({ newerData: true })
  await answer()
  screen.stop()
  expect(await after(news)).toBe(1)
})
