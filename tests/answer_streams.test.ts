/*
 * Checks how one streamed answer is delivered to two windows, by recording the events inside each
 * page and reading them back from the test. `ask` installs the recorder and sends a question;
 * `eventsOf`, `lastOf` and `hasBegun` then read the record by request id. They need an earlier
 * `ask` in the same page, since that call creates the record.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import type { AiV2Event } from '../src/core/ai_events'
import { test, until } from './harness'

type Recorder = typeof globalThis & { recordedEvents: AiV2Event[] }

/** Asks the assistant from this page, and records all stream events that the page receives. */
const ask = (page: Page, requestId: string, text = '这周利润为什么掉了') =>
  page.evaluate(
    ([requestId, text]) => {
      const recorder = globalThis as Recorder
      // The listener is added once per page load, as a second one would record each event twice. A
      // reload discards both the array and the listener.
      if (!('recordedEvents' in globalThis)) {
        recorder.recordedEvents = []
        mv.on('ai:v2-event', (event) => void recorder.recordedEvents.push(event))
      }
      const open = { conversationId: null, companies: null, expert: null, context: null }
      return mv.aiV2Ask({ ...open, requestId, text, tier: 'eco', taskId: null, evidence: null })
    },
    [requestId, text] as const,
  )

const eventsOf = (page: Page, requestId: string) =>
  page.evaluate(
    (id) => (globalThis as Recorder).recordedEvents.filter((event) => event.requestId === id),
    requestId,
  )

const lastOf = async (page: Page, requestId: string) => (await eventsOf(page, requestId)).at(-1)

const hasBegun = (page: Page, requestId: string) =>
  until('the first text', async () =>
    (await eventsOf(page, requestId)).some(({ event }) => event === 'delta'),
  )

test("a streaming answer reaches the main window and the assistant's own window, continues when the screen changes, and stops when the main window reloads", async ({
  client,
}) => {
  const main = await client.login('顾明岩')
  expect(await ask(main, 'before-the-window')).toMatchObject({ ok: true })
  await hasBegun(main, 'before-the-window')

  // Neither opening the second window nor changing the screen stops the answer.
  await main.evaluate(() => mv.aiPopout({ conversationId: null }))
  const other = await client.window('ai_window')
  await other.waitForLoadState()
  await main.evaluate(() => void (location.hash = '#/oa/messages/0'))
  // This also installs the recorder in the second window. After the main window reloads, its own
  // record is gone, so the end of this answer is read from `other`.
  await ask(other, 'in-the-window', '演示长文')
  await until(
    'the end of the answer',
    async () => (await lastOf(main, 'before-the-window'))?.event === 'done',
  )
  // U+FFFD is what a decoder puts in place of broken UTF-8, as when a Chinese character is split
  // between two chunks and each half is decoded alone.
  const text = (await eventsOf(main, 'before-the-window')).map(({ data }) => data)
  expect(JSON.stringify(text)).not.toContain('\ufffd')
  await hasBegun(main, 'in-the-window')

  await main.evaluate(() => location.reload())
  await until(
    'the answer to stop',
    async () => (await lastOf(other, 'in-the-window'))?.event === 'error',
  )
  expect((await lastOf(other, 'in-the-window'))?.data).toMatchObject({ ended: 'stopped' })
  expect(await ask(other, 'refused-one', '演示拒绝')).toMatchObject({
    ok: false,
    status: 429,
    error: '今天问得太多了，请明天再问',
  })
})
