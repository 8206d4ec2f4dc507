/** Reads the assistant's streamed and stored answers with the client's own parsers. */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { V2_EXPERTS } from '../../../../src/core/ai_experts'
import type { Rec } from '../../../../src/core/tools/readers'
import { createSseParser } from '../../../../src/host/assistant/sse_parser'
import { newV2Answer } from '../../../../src/renderer/areas/assistant/answer/ai_answer'
import type { V2Answer } from '../../../../src/renderer/areas/assistant/answer/ai_answer'
import {
  answerFromV2History,
  reduceV2Answer,
} from '../../../../src/renderer/areas/assistant/answer/answer_events'
import { chartOptionOf } from '../../../../src/renderer/areas/assistant/answer/chart_option'
import { schedulesOf } from '../../../../src/renderer/areas/assistant/records/conversation_records'
import { quickQuestionsOf } from '../../../../src/renderer/areas/assistant/records/quick_questions'
import type { Reply } from '../../router'
import { openService } from '../../testing'

// Only the timers are faked, so a stream's pauses can be skipped while Date stays real. The
// service's clock is moved separately, with `later`.
beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }))
afterEach(() => void vi.useRealTimers())

/**
 * The blank answer from which both the streamed and the stored version are built, so that the two
 * can be compared whole.
 */
const START = newV2Answer(0)
/**
 * Ten minutes in milliseconds, used to let a stream run out and to move the service past the time
 * when an answer is ready.
 */
const MINUTES = 10 * 60_000

function openAssistant(person = 'boss') {
  const service = openService()
  const ask = service.as(person)

  /**
   * Asks a question and reads the stream to its end. `halves` counts chunks that cut a character in
   * two.
   */
  async function answer(text: string, more: Rec = {}) {
    const reply = ask<Reply | number>('POST /api/ai/v2/chat', { text, tier: 'eco', ...more })
    // A refused question gives its status code instead of a reply, so there is no stream to read.
    if (typeof reply === 'number') return reply
    const decoder = new TextDecoder()
    const parser = createSseParser()
    let read: V2Answer = START
    let halves = 0
    // Started without awaiting it, because the chunks wait for faked timers. Awaiting the loop
    // here would hang, as nothing would advance them.
    const all = (async () => {
      for await (const chunk of reply.body as AsyncIterable<Uint8Array>) {
        const piece = decoder.decode(chunk, { stream: true })
        const { frames } = parser.push(piece)
        // The decoder holds back an unfinished character. A chunk of 5 bytes that ends 2 bytes
        // into a 3-byte character gives a piece of only 3 bytes. The next chunk, which completes
        // it, differs in length too and also counts.
        if (Buffer.from(piece).length !== chunk.length) halves += 1
        for (const { name, data } of frames) read = reduceV2Answer(read, name, data)
      }
    })()
    await vi.advanceTimersByTimeAsync(MINUTES)
    await all
    return { answer: read, halves }
  }

  const readAgain = (id: unknown) =>
    ask<{ title: string; messages: Rec[] }>(`GET /api/ai/v2/conversations/${String(id)}`)
  return { ...service, ask, answer, readAgain }
}

/**
 * What `answer` gives unless the question was refused. Casting to it checks nothing at run time.
 */
type Answered = Exclude<Awaited<ReturnType<ReturnType<typeof openAssistant>['answer']>>, number>

test.each<[text: string, person: string, more?: Rec]>([
  ['这周扣推广后利润为什么掉了', 'boss'],
  ['该先联系谁', 'operator', { expert: 'kehu' }],
  ['哪些推广计划该停了', 'hq', { scope: { companies: ['suyan'] } }],
  ['退货集中在哪几款商品', 'operator'],
  ['演示全部', 'boss'],
  ['演示长文', 'boss'],
])('%s: text, tables and charts are stored as they were streamed', async (text, person, more) => {
  const { answer, readAgain, later } = openAssistant(person)
  const { answer: seen, halves } = (await answer(text, more)) as Answered
  expect(seen.status).toBe('done')
  // Makes sure that the stream really cuts characters, as otherwise the decoding above would go
  // untested.
  expect(halves).toBeGreaterThan(10)
  // Catches values missing from a text template: a printed undefined or NaN, empty quotation
  // marks, or bold marks with nothing between them.
  expect(seen.text).not.toMatch(/undefined|NaN|「」|\*\*\*\*/)
  // Comparing the filtered list with an empty one makes a failure show the offending steps.
  expect(seen.steps.filter(({ status }) => status !== 'done')).toEqual([])
  for (const { kind, chart, columns, rows } of seen.blocks) {
    if (kind === 'chart') expect(chartOptionOf(chart)).not.toBeNull()
    expect(rows.filter((row) => row.length !== columns.length)).toEqual([])
  }

  // Until the clock has passed the stream's length, the stored message is pending and has no text.
  later(MINUTES)
  const [question, message] = readAgain(seen.conversationId).messages
  expect(question).toMatchObject({ role: 'user', content: text })
  // The stored message lacks these fields, so they are copied from the streamed answer; the
  // comparison covers all the others.
  const { conversationId, steps, skills, followups, askUser, gap, estimate } = seen
  expect({
    ...answerFromV2History(message ?? {}, START),
    ...{ conversationId, steps, skills, followups, askUser, gap, estimate },
  }).toEqual(seen)
})

test('the long demo answer has over 60,000 characters and 40 tables', async () => {
  const { answer } = (await openAssistant().answer('演示长文')) as Answered
  expect(answer.text.length).toBeGreaterThan(60_000)
  // The separator line under a table's header occurs once per table, so counting those lines
  // counts the tables.
  expect(answer.text.match(/^\| --- /gm)).toHaveLength(40)
})

test('an answer whose stream broke off is complete in its conversation later', async () => {
  const { answer, ask, readAgain, later } = openAssistant()
  const { answer: half } = (await answer('演示断线')) as Answered
  // The stream ended without its last event, so the reader never learned that the answer was over.
  expect(half.status).toBe('streaming')
  const [newest] = ask<{ items: Rec[] }>('GET /api/ai/v2/conversations').items
  // A function, since the conversation must be loaded again after the clock has moved.
  const read = () => answerFromV2History(readAgain(newest?.id).messages[1] ?? {}, START)
  // Still pending by the service's clock, so not even the part already streamed is stored yet.
  expect(read()).toMatchObject({ status: 'thinking', text: '' })
  later(MINUTES)
  expect(read().status).toBe('done')
  expect(read().text.startsWith(half.text)).toBe(true)
})

test('demo questions show refused, failed, incomplete and background answers', async () => {
  const { answer, readAgain, ask, later } = openAssistant()
  const tried = async (text: string) => ((await answer(text)) as Answered).answer
  expect(await answer('演示拒绝')).toBe(429)
  expect(await tried('演示反问')).toMatchObject({
    status: 'done',
    askUser: { allowFreeText: true },
  })
  expect(await tried('演示缺数')).toMatchObject({
    status: 'done',
    gap: { missing: '同行的成交价' },
  })
  expect(await tried('演示后台')).toMatchObject({ status: 'done', background: { etaMinutes: 1 } })
  expect(await tried('演示出错')).toMatchObject({
    status: 'failed',
    error: '模型服务正忙，请过几分钟再问',
  })
  later(MINUTES)
  const { items } = ask<{ items: Rec[] }>('GET /api/ai/v2/conversations')
  // Found by its title, which for this question is the question itself.
  const failed = items.find(({ title }) => title === '演示出错')
  expect(readAgain(failed?.id).messages[1]).toMatchObject({ state: 'failed', content: '' })
})

test('conversations are listed newest first, and can be continued, rated and deleted', async () => {
  const { answer, ask, later } = openAssistant()
  const page = (query = '') =>
    ask<{ items: Rec[]; has_more: boolean }>(`GET /api/ai/v2/conversations?limit=50${query}`)
  const first = page()
  const last = first.items.at(-1)
  // The cursor needs both the time and the id of the last row, as several conversations may share
  // a time.
  const rest = page(
    `&before_updated_at=${encodeURIComponent(String(last?.updated_at))}&before_id=${String(last?.id)}`,
  )
  expect([first.has_more, rest.has_more]).toEqual([true, false])
  // If a conversation were on both pages, the set would be smaller than the sum.
  expect(new Set([...first.items, ...rest.items].map(({ id }) => id)).size).toBe(
    first.items.length + rest.items.length,
  )

  // Moves the clock on so that the new question is later than the others. The oldest conversation
  // then rises to the top and keeps its title.
  later(1000)
  const { answer: seen } = (await answer('再看一眼', { conversation_id: last?.id })) as Answered
  expect(seen.conversationId).toBe(last?.id)
  expect(page().items[0]).toMatchObject({ id: last?.id, title: last?.title })
  expect(ask('POST /api/ai/v2/feedback', { message_id: seen.messageId, rating: 'up' })).toBe(
    undefined,
  )

  ask(`DELETE /api/ai/conversations/${String(last?.id)}`)
  // With the continued conversation gone, the one that was first before is first again.
  expect(page().items[0]?.id).toBe(first.items[0]?.id)
  ask('POST /api/ai/conversations/clear')
  expect(page()).toEqual({ items: [], has_more: false })
})

test('schedules and memories are saved, and invalid ones are refused', () => {
  const { ask } = openAssistant()
  const weekly = { question: '哪些计划该停了', freq: 'weekly', weekday: 1, time: '09:00' }
  ask('POST /api/ai/v2/schedule', weekly)
  const schedules = schedulesOf(ask('GET /api/ai/v2/schedule')) ?? []
  expect(schedules[0]).toMatchObject(weekly)
  // The service starts with one schedule, and the new one is put before it.
  expect(schedules).toHaveLength(2)
  ask(`DELETE /api/ai/v2/schedule/${String(schedules[0]?.id)}`)
  expect(schedulesOf(ask('GET /api/ai/v2/schedule'))).toHaveLength(1)
  expect(ask('POST /api/ai/v2/schedule', { ...weekly, time: '9 点' })).toBe(422)

  expect(ask('POST /api/ai/v2/memory', { text: '长'.repeat(101) })).toBe(422)
  ask('POST /api/ai/v2/memory', { text: '金额写到元' })
  expect(ask<{ items: Rec[] }>('GET /api/ai/v2/memory').items[0]?.text).toBe('金额写到元')
  // The empty entry asks without an expert. The others follow the client's list, so an expert
  // without quick questions fails here.
  for (const expert of ['', ...V2_EXPERTS.map(({ key }) => `?expert=${key}`)])
    expect(quickQuestionsOf(ask(`GET /api/ai/v2/quick${expert}`))?.length).toBeGreaterThan(0)
})
