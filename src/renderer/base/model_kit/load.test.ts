/*
 * Checks the states that `createLoad` passes through, above all when responses come late, out of
 * order or not at all. Except where `ask` itself throws, the tests use `open`, which keeps each
 * request pending until the test answers it. This lets them inspect the state between the start of
 * a load and its response.
 */
import { expect, test } from 'vitest'
import { effectScope, reactive } from 'vue'
import { createLoad } from './load'
import type { LoadContext } from './load'
import { failed, loaded } from './load_result'
import type { LoadResult } from './load_result'

type Rows = readonly number[]

/** A load whose responses the test sends. */
function open() {
  const view = reactive({ company: 'SH03' })
  const requests: {
    company: string
    reading: LoadContext
    respond: (now: LoadResult<Rows>) => void
  }[] = []
  const load = createLoad({
    scope: () => ({ company: view.company }),
    ask: ({ company }, reading: LoadContext) =>
      new Promise<LoadResult<Rows>>((respond) => requests.push({ company, reading, respond })),
  })
  const loadWith = async (now: LoadResult<Rows>) => {
    const done = load.load()
    // `load` calls `ask` before its first await, so the new request is already the last entry
    // here.
    requests.at(-1)?.respond(now)
    return done
  }
  return { ...load, view, requests, loadWith }
}

test('a load changes from loading to failed, ready or partial, with the reason as its text', async () => {
  const { state, loadWith, load } = open()
  expect(state).toEqual({ kind: 'loading', data: null, text: '', status: 200, busy: false })
  expect(await loadWith(failed('没有权限查看', 403))).toBe(false)
  expect(state).toMatchObject({ kind: 'failed', text: '没有权限查看', status: 403, busy: false })
  // This load is never answered. It shows that a retry in the same scope stays `failed` while
  // busy; the next `loadWith` supersedes it.
  void load()
  expect(state).toMatchObject({ kind: 'failed', busy: true })
  expect(await loadWith(loaded([1]))).toBe(true)
  expect(state).toEqual({ kind: 'ready', data: [1], text: '', status: 200, busy: false })
  await loadWith(loaded([1, 2], '有 1 份清单没取到'))
  expect(state).toMatchObject({ kind: 'partial', data: [1, 2], text: '有 1 份清单没取到' })
})

test('a late response is ignored after a newer load or a reset', async () => {
  const { state, load, loadWith, requests, reset } = open()
  const late = load()
  await loadWith(loaded([2]))
  // Answers the first load after the second has finished. Its turn has passed, so [2] stays.
  requests[0]?.respond(loaded([1]))
  expect([await late, state.data]).toEqual([false, [2]])

  const dropped = load()
  reset()
  requests.at(-1)?.respond(loaded([3]))
  expect([await dropped, state.kind, state.busy]).toEqual([false, 'loading', false])
})

test('a failed reload keeps the old rows, and loading another scope removes them at once', async () => {
  const { state, loadWith, load, view, requests } = open()
  await loadWith(loaded([1]))
  await loadWith(failed('网络没连上', 0))
  expect(state).toMatchObject({ kind: 'partial', data: [1], text: '网络没连上', status: 0 })
  // Old data make the state `partial` even if the failure has no text.
  await loadWith(failed('', 500))
  expect(state).toMatchObject({ kind: 'partial', data: [1], text: '', status: 500 })
  // Changing the company does nothing until the next load, which compares the scopes and clears
  // the rows before it asks.
  view.company = 'HQ'
  void load()
  expect(state).toMatchObject({ kind: 'loading', data: null, text: '', busy: true })
  expect(requests.at(-1)?.company).toBe('HQ')
})

test('a partial result is shown during the first load, but never replaces loaded data', async () => {
  const { state, load, loadWith, requests } = open()
  const first = load()
  requests[0]?.reading.show([1])
  expect(state).toMatchObject({ kind: 'partial', data: [1], text: '', busy: true })
  requests[0]?.respond(loaded([1, 2]))
  await first
  void load()
  // Ignored because this reload started with older data, which are more complete than the part.
  requests[1]?.reading.show([1])
  expect(state).toMatchObject({ kind: 'ready', data: [1, 2] })
  await loadWith(loaded([3]))
  requests[1]?.reading.show([1])
  expect(state.data).toEqual([3])
})

test('a change made during a load is applied to the response of that load, but not of the next load', async () => {
  const { state, loadWith, load, change, requests } = open()
  await loadWith(loaded([1, 2]))
  const reload = load()
  // Applied twice: at once, turning [1, 2] into [1], and again to the pending response, turning
  // [1, 2, 3] into [1, 3].
  change((rows) => rows.filter((id) => id !== 2))
  expect(state.data).toEqual([1])
  requests.at(-1)?.respond(loaded([1, 2, 3]))
  await reload
  expect(state.data).toEqual([1, 3])
  // A new load starts with an empty list of edits, so row 2 comes back if the service still sends
  // it.
  await loadWith(loaded([1, 2]))
  expect(state.data).toEqual([1, 2])
})

test('a load counts as failed if its `ask` function throws', async () => {
  const { state, load } = createLoad({
    ask: () => Promise.reject<LoadResult<Rows>>(new TypeError('x')),
  })
  // The error still reaches the caller, but the state is set first, so the screen doesn't stay
  // busy.
  await expect(load()).rejects.toThrow('x')
  expect(state).toMatchObject({ kind: 'failed', text: '数据服务暂时不可用', busy: false })
})

test('closing the screen drops the response of a running load', async () => {
  const screen = effectScope()
  // `createLoad` has to run inside the scope to register its cancellation. The fallback only
  // satisfies the type, as `run` may return undefined.
  const { load, requests, state } = screen.run(open) ?? open()
  const left = load()
  screen.stop()
  expect(requests[0]?.reading.isCurrent()).toBe(false)
  requests[0]?.respond(loaded([1]))
  expect([await left, state.data]).toEqual([false, null])
})
