/** Demo questions that show everything an answer can contain, and how it can fail. */
import { Refusal } from '../../router'
import { timedEvent, blockEvents, eventsOf, progressEvents, textEvents } from './event_timing'
import type { TimedEvent } from './event_timing'
import type { Scope } from './facts'
import type { Answer } from './topics'

/** An answer, and how its stream behaves. */
export interface DemoAnswer {
  /**
   * Holds the text as the stream sends it: a demo that changes the text builds its events from the
   * changed answer, so stream and stored answer agree.
   */
  readonly answer: Answer
  /**
   * Played in order by `streamOf`, which waits for each event's pause before sending it.
   */
  readonly events: readonly TimedEvent[]
  /** Whether the stream closes with a `done` event. */
  readonly ends: boolean
  /** Milliseconds from the end of the stream until the stored answer is ready. */
  readonly later?: number
  /** The error text, if there will never be an answer. */
  readonly failure?: string
}

type Demo = (answer: Answer, scope: Scope) => DemoAnswer

const MINUTE = 60_000

/**
 * The events in `more` come after the follow-up questions, because `eventsOf` ends with those.
 */
const usual = (answer: Answer, ...more: readonly TimedEvent[]): DemoAnswer => ({
  answer,
  events: [...eventsOf(answer), ...more],
  ends: true,
})

/**
 * The first half of the usual events, rounded down: 31 events leave 15. The stream therefore stops
 * partway, without its follow-up questions.
 */
const halfOf = (answer: Answer) => {
  const events = eventsOf(answer)
  return events.slice(0, events.length >> 1)
}

/** A short text without tables or charts, followed by the events in `more`. */
const brief = (answer: Answer, text: string, ...more: readonly TimedEvent[]): DemoAnswer => {
  // `steps` and `skill` stay because `progressEvents` reads them. `unverified` is emptied because
  // its entries refer to the text that is replaced here.
  const short = { ...answer, text, blocks: [], unverified: [] }
  return {
    answer: short,
    events: [...progressEvents(short), ...textEvents(text), ...more],
    ends: true,
  }
}

/**
 * The empty first entry becomes a leading line break after joining. Without it, the heading would
 * stick to the last line of the answer's own text.
 */
const EVERYTHING = [
  '',
  '## 怎么算的',
  '',
  '```sql',
  "select shop, sum(amount) from orders where day >= '2026-12-24' group by shop",
  '```',
  '',
  '口径见[经营数说明](https://oa.lanhe.example/help/figures)，里面写了 <b>退款</b> 怎么扣；若 A<B 且 B>C，以小的为准。',
  '',
  '> 月底结账以前，这些数还会变。',
  '',
  '---',
  '',
  '1. 先做这一件：',
  '   - 找到人；',
  '   - 问清楚。',
  '',
  '2. 再做这一件。',
].join('\n')

const CHAPTERS = 40

/** 40 chapters with a table each, and text that looks like HTML but isn't. */
function longText({ random, shops }: Scope) {
  const chapter = (at: number) => {
    // Source numbers run on across chapters: the first uses E-1000 to E-1023, the second starts at
    // E-1024, and the last ends at E-1959. No two rows share one.
    const rows = Array.from({ length: 24 }, (_, row) => {
      const orders = random.integer(20, 900)
      const shop = random.pick(shops).name
      return `| ${String(row + 1)} | ${shop} | ${String(orders)} 单 | ¥${String(orders * 63)} | **${String(random.integer(1, 40))}%** | 和上周比没有大变化 [E-${String(1000 + at * 24 + row)}] |`
    })
    return [
      `## 第 ${String(at + 1)} 部分`,
      '',
      `这一部分看第 ${String(at + 1)} 组商品。<script>alert(1)</script> 只是一段文字，若 A<B 且 C>D 也是。`,
      '',
      '- 卖得好的先补货；',
      '- 卖不动的先停推广。',
      '',
      '| 名次 | 店铺 | 订单 | 金额 | 占比 | 说明 |',
      '| --- | --- | --- | --- | --- | --- |',
      ...rows,
      '',
    ].join('\n')
  }
  return Array.from({ length: CHAPTERS }, (_, at) => chapter(at)).join('\n')
}

const DEMOS: Readonly<Record<string, Demo>> = {
  演示全部: (answer, { shops }) =>
    usual(
      { ...answer, text: answer.text + EVERYTHING },
      timedEvent(80, 'step', { id: 'degrade', label: '换用备用模型', status: 'done', ms: 30 }),
      timedEvent(80, 'gap', { missing: '退款原因的明细' }),
      timedEvent(80, 'ask_user', {
        question: '要先细看哪家店？',
        options: shops.map(({ name }) => name),
        allow_free_text: true,
      }),
    ),
  演示断线: (answer) => ({ answer, events: halfOf(answer), ends: false }),
  // The pause comes before the comment is written, so nothing at all is sent for five minutes.
  // Then the stream closes without `done`.
  演示沉默: (answer) => ({
    answer,
    events: [...halfOf(answer), { pause: 5 * MINUTE, name: null }],
    ends: false,
  }),
  // Seven comments, ten seconds apart, give 70 seconds without a named event. That is longer than
  // the 60 seconds that the `estimate` event names as its budget.
  演示慢想: (answer) => ({
    answer,
    events: [
      ...Array.from({ length: 7 }, () => ({ pause: 10_000, name: null })),
      ...eventsOf(answer),
    ],
    ends: true,
  }),
  // Throws while the demo is being chosen, so no `DemoAnswer` is returned and there are no events
  // to stream.
  演示拒绝() {
    throw new Refusal(429, '今天问得太多了，请明天再问')
  },
  // The same text goes into the `error` event and into `failure`, so the stream and the stored
  // result report the same thing.
  演示出错(answer) {
    const failure = '模型服务正忙，请过几分钟再问'
    const events = [...halfOf(answer), timedEvent(80, 'error', { message: failure })]
    return { answer, events, ends: false, failure }
  },
  演示反问: (answer, { shops }) =>
    brief(
      answer,
      '这个问题要先知道看哪家店。',
      timedEvent(80, 'ask_user', {
        question: '看哪家店的数？',
        options: [...shops.map(({ name }) => name).slice(0, 3), '全部店铺'],
        allow_free_text: true,
      }),
    ),
  // The answer's text is not streamed here. It becomes ready one minute after the stream ends,
  // matching `eta_minutes: 1`.
  演示后台: (answer) => ({
    answer,
    events: [
      ...progressEvents(answer),
      timedEvent(200, 'background', { steps: answer.steps, eta_minutes: 1 }),
    ],
    ends: true,
    later: MINUTE,
  }),
  演示缺数: (answer) =>
    brief(answer, '这个数现在查不到。', timedEvent(80, 'gap', { missing: '同行的成交价' })),
  // Pieces of up to 60 characters every 15 ms replace the usual 6 characters every 40 ms, which
  // would make a text this long very slow. All blocks follow the text.
  演示长文(answer, scope) {
    const long = { ...answer, text: longText(scope) }
    return {
      answer: long,
      events: [
        ...progressEvents(long),
        ...textEvents(long.text, 60, 15),
        ...blockEvents(long.blocks),
      ],
      ends: true,
    }
  },
}

/** The demo answer that the question names, or else the usual answer. */
export function demoAnswerFor(question: string, answer: Answer, scope: Scope): DemoAnswer {
  // The name may stand anywhere in the question. If there are several, the one listed first in
  // `DEMOS` wins.
  const name = Object.keys(DEMOS).find((each) => question.includes(each))
  return (name ? DEMOS[name]?.(answer, scope) : undefined) ?? usual(answer)
}
