/** Turns an answer into the timed events of a stream. */
import type { Rec } from '../../../../src/core/tools/readers'
import type { Answer } from './topics'

/**
 * An event, and the pause before it in milliseconds. Without a name it is a comment, which only
 * keeps the connection open.
 */
export interface TimedEvent {
  readonly pause: number
  readonly name: string | null
  readonly data?: unknown
}

const STEP_MS = 420
const WORD_MS = 40

export const timedEvent = (pause: number, name: string, data: unknown): TimedEvent => ({
  pause,
  name,
  data,
})

/**
 * Splits a text into small pieces, as a language model sends it. Line breaks are sent separately.
 */
export const textEvents = (text: string, size = 6, pause = WORD_MS): TimedEvent[] =>
  (text.match(new RegExp(`\\n+|[^\\n]{1,${String(size)}}`, 'gu')) ?? []).map((piece) =>
    timedEvent(pause, 'delta', { text: piece }),
  )

/** The two events of a step: running, then done. */
function stepEvents(id: string, label: string): TimedEvent[] {
  const step = (status: string, ms: number) => ({ id, label, status, ms })
  return [
    timedEvent(60, 'step', step('running', 0)),
    timedEvent(STEP_MS, 'step', step('done', STEP_MS)),
  ]
}

export const progressEvents = ({ steps, skill }: Answer): TimedEvent[] => [
  timedEvent(150, 'estimate', { seconds: 12, budget_seconds: 60, text: '大约 12 秒' }),
  ...stepEvents('understand', '理解问题'),
  ...stepEvents('scope', '确定范围'),
  timedEvent(60, 'skill', { name: skill, title: skill, version: '2' }),
  ...steps.flatMap((label, at) => stepEvents(`query-${String(at + 1)}`, label)),
]

export const blockEvents = (blocks: readonly Rec[]) =>
  blocks.map((block) => timedEvent(240, 'block', block))

/** The usual events of an answer, without the final `done`, which needs the message's id. */
export const eventsOf = (answer: Answer): TimedEvent[] => [
  ...progressEvents(answer),
  ...blockEvents(answer.blocks.slice(0, 1)),
  ...textEvents(answer.text),
  ...blockEvents(answer.blocks.slice(1)),
  ...stepEvents('verify', '核对数字'),
  timedEvent(80, 'followups', answer.followups),
]

export const durationOf = (events: readonly TimedEvent[]) =>
  events.reduce((sum, { pause }) => sum + pause, 0)

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

const isInside = (byte: number) => (byte & 0xc0) === 0x80

/** Encodes the events and sends each in two chunks, cut within a character where possible. */
export async function* streamOf(events: readonly TimedEvent[]) {
  for (const { pause, name, data } of events) {
    await wait(pause)
    const text = name === null ? ': 还在想' : `event: ${name}\ndata: ${JSON.stringify(data)}`
    const bytes = Buffer.from(`${text}\n\n`)
    const middle = bytes.length >> 1
    const cut = bytes.findIndex((byte, at) => at >= middle && isInside(byte))
    yield bytes.subarray(0, cut < 0 ? middle : cut)
    await wait(1)
    yield bytes.subarray(cut < 0 ? middle : cut)
  }
}
