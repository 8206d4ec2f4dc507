/*
 * Checks how long toasts stay, how repeats are merged and which toasts give way. Each test creates
 * its own set of toasts, and fake timers let it step to the exact millisecond at which one ends.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createToasts } from './toasts'

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

const texts = (page: ReturnType<typeof createToasts>) => page.toasts.value.map(({ text }) => text)

test('showing the same text and kind again restarts the timer of the toast instead of adding another one', () => {
  const page = createToasts()
  page.toast.success('已保存')
  vi.advanceTimersByTime(2000)
  page.toast.success('已保存')
  page.toast.error('已保存')
  expect(page.toasts.value).toMatchObject([
    { kind: 'success', hits: 2 },
    { kind: 'error', hits: 1 },
  ])
  // The repeat at 2000 ms restarted the 3000 ms, so the success toast ends at 5000 instead of
  // 3000.
  vi.advanceTimersByTime(2999)
  expect(page.toasts.value).toHaveLength(2)
  vi.advanceTimersByTime(1)
  expect(page.toasts.value).toMatchObject([{ kind: 'error' }])
  vi.advanceTimersByTime(3_600_000)
  expect(page.toasts.value).toHaveLength(1)
})

test('closing an error that two forms have reported leaves its toast open', () => {
  const page = createToasts()
  for (const text of ['没保存成', '没保存成', '没删成']) page.toast.error(text)
  // 没保存成 has two hits and stays; 没删成 has one and closes.
  for (const text of ['没保存成', '没删成']) page.toast.closeError(text)
  expect(texts(page)).toEqual(['没保存成'])
})

test('a warning whose time ends while the login page covers it stays until it is closed', () => {
  let unseen = true
  const page = createToasts(() => unseen)
  page.toast.success('已保存')
  page.toast.warning('没催成')
  // The time ends here while `unseen` is true, which sets `ttl` to null. No new timer starts, so
  // the later minute changes nothing.
  vi.advanceTimersByTime(5000)
  unseen = false
  vi.advanceTimersByTime(60_000)
  expect(page.toasts.value).toMatchObject([{ text: '没催成', ttl: null }])
})

test('a fourth toast removes the oldest one and its timer', () => {
  const page = createToasts()
  page.toast.warning('一')
  for (const text of ['二', '三', '四']) page.toast.error(text)
  expect(texts(page)).toEqual(['二', '三', '四'])
  // Only the warning 一 had a timer, as errors have none; 四 pushed it out.
  expect(vi.getTimerCount()).toBe(0)

  const [first] = page.toasts.value
  page.closeToast(first?.id ?? 0)
  // Closing an id that is already gone has no effect.
  page.closeToast(first?.id ?? 0)
  expect(texts(page)).toEqual(['三', '四'])
})
