/*
 * Runs batches through `createRequestRunner` with a `send` that observes the runner from inside,
 * while the batch is still in progress.
 */
import { expect, test } from 'vitest'
import type { ApiResult } from '../../../shared/records'
import { createRequestRunner } from './request_runner'

const response = (ok: boolean): ApiResult => ({
  ok,
  status: ok ? 200 : 409,
  data: null,
  error: null,
  noAudioReason: null,
})

test('a batch sends one request at a time, continues after a failure unless endsAtFailure is set, and refuses a second batch', async () => {
  const { run, progress } = createRequestRunner(() => 'P1')
  let open = 0
  const send = async (id: number) => {
    // If two requests overlapped, the counter would reach 2. `sent` counts answered requests, so
    // it is 0 while item 1 is being sent.
    expect((open += 1)).toBe(1)
    expect(progress).toEqual({ busy: true, sent: id - 1, total: 3 })
    expect(await run([9], send)).toBeNull()
    open -= 1
    return response(id !== 2)
  }
  const result = await run([1, 2, 3], send)
  expect(result?.done).toEqual([1, 3])
  expect(result?.failed).toMatchObject([{ item: 2, result: { status: 409 } }])
  expect(progress.busy).toBe(false)

  // Item 2 fails and ends the batch, so item 3 appears in neither list.
  const ended = await run([1, 2, 3], async (id) => response(id !== 2), { endsAtFailure: true })
  expect([ended?.done, ended?.failed.length]).toEqual([[1], 1])
})

test('a batch stops when somebody else signs in', async () => {
  let person = 'P1'
  const sent: number[] = []
  const result = await createRequestRunner(() => person).run([1, 2, 3], async (id) => {
    sent.push(id)
    // The change happens while request 2 is under way: it has been sent, but item 3 isn't, and the
    // null result drops even the success of item 1.
    if (id === 2) person = 'P2'
    return response(true)
  })
  expect([sent, result]).toEqual([[1, 2], null])
})
