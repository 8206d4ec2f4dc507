/*
 * Answers chat questions with a sales report, sent as server-sent events in small pieces with
 * pauses. Both routes work out the whole report and the list of events first, so a refusal is
 * thrown before a stream exists. The v2 route adds steps, a table, a chart and follow-up questions
 * around the text, while the other sends just the text between two events that carry the message
 * id.
 */
import { setTimeout as wait } from 'node:timers/promises'
import { fmtMoney, fmtNum } from '../../../../src/core/tools/numbers'
import { filled, idOf, list, obj } from '../../../../src/core/tools/readers'
import type { Call } from '../../calls'
import { total } from '../../data/sales'
import { Refusal, Reply } from '../../router'
import type { Routes } from '../../router'
import { dataDay, scopeOf } from '../../scope'
import type { Scope } from '../../scope'

/**
 * Milliseconds after each event. With 12 characters per piece, a text of 100 characters takes 9
 * deltas, or about 0.8 seconds.
 */
const PAUSE_MS = 90
const PIECE = 12

type Event = readonly [name: string, data: unknown]

/**
 * The blank line ends an event. JSON escapes line breaks, so the data always fit on one line.
 */
async function* streamOf(events: readonly Event[]) {
  for (const [name, data] of events) {
    yield `event: ${name}\ndata: ${JSON.stringify(data)}\n\n`
    await wait(PAUSE_MS)
  }
}

const eventStream = (events: readonly Event[]) =>
  new Reply(200, streamOf(events), {
    'Content-Type': 'text/event-stream',
    'Cache-Control': 'no-store',
  })

/**
 * `[^]` also matches line breaks, and the `u` flag keeps surrogate pairs whole, so no emoji is cut
 * in half. 30 characters become pieces of 12, 12 and 6; an empty text gives no deltas.
 */
const deltasOf = (text: string): Event[] =>
  (text.match(new RegExp(`[^]{1,${String(PIECE)}}`, 'gu')) ?? []).map((piece) => [
    'delta',
    { text: piece },
  ])

/** What there is to say about yesterday, as a text and as a table. */
function salesReport(scope: Scope, day: string) {
  const rows = scope.companies
    .flatMap(({ shops }) => shops)
    .map((shop) => ({
      name: shop.name,
      orders: total([shop], [day], 'pay_orders'),
      amount: total([shop], [day], 'pay_amount'),
    }))
    .sort((one, other) => other.amount - one.amount)
  const amount = rows.reduce((sum, row) => sum + row.amount, 0)
  // The rows are sorted by amount, so the first is the best; without shops the name stays empty.
  const best = rows[0]?.name ?? ''
  return {
    text: `${scope.company?.name ?? '五家公司'}昨天一共付款 ${fmtMoney(amount)}，卖得最好的是${best}。先把快超时的订单发出去，再给断货的商品补货。`,
    labels: rows.map(({ name }) => name),
    amounts: rows.map((row) => row.amount),
    cells: rows.map((row) => [row.name, fmtNum(row.orders), fmtMoney(row.amount)]),
  }
}

/** The assistant, which answers every question with yesterday's sales. */
export function createAiRoutes(now: () => number): Routes<Call> {
  let lastMessage = 900

  const reportFor = (call: Call) => {
    // The body names companies in a list, but `scopeOf` reads a query, so the first one is wrapped
    // as a query parameter and the rest are ignored.
    const company = filled(list(obj(call.body.scope)?.companies)[0]) ?? ''
    const query = new URLSearchParams({ company })
    return salesReport(scopeOf({ viewer: call.viewer, query }), dataDay(now()))
  }

  const askedOf = (text: unknown) => {
    const question = filled(text)
    if (!question) throw new Refusal(422, '请先写下想问的内容')
    return question
  }

  return {
    'POST /api/ai/v2/chat': (call) => {
      // Called only for its refusal of an empty question; the report doesn't depend on the text.
      askedOf(call.body.text)
      const { text, labels, amounts, cells } = reportFor(call)
      const step = (id: string, label: string, status: string) =>
        ['step', { id, label, status, ms: PAUSE_MS }] as const
      return eventStream([
        ['estimate', { seconds: 3, budget_seconds: 30, text: '大约 3 秒' }],
        step('understand', '理解问题', 'running'),
        step('sales', '查昨天的销售', 'running'),
        step('sales', '查昨天的销售', 'done'),
        ...deltasOf(text),
        [
          'block',
          {
            kind: 'table',
            ref: 'shops',
            title: '各店昨天的付款',
            columns: ['店铺', '订单', '金额'],
            rows: cells,
          },
        ],
        [
          'block',
          {
            kind: 'chart',
            ref: 'amounts',
            title: '各店昨天的付款',
            chart: { type: 'bar', labels, series: [{ name: '付款金额', data: amounts }] },
          },
        ],
        ['followups', ['按商品拆开看看', '和上周比怎么样']],
        [
          'done',
          {
            conversation_id: idOf(call.body.conversation_id) ?? 12,
            message_id: (lastMessage += 1),
            model: '样例',
            tier: call.body.tier === 'pro' ? 'pro' : 'eco',
            cost_yuan: 0.02,
            unverified: [],
          },
        ],
      ])
    },

    'POST /api/ai/chat/stream': (call) => {
      const { text } = reportFor(call)
      // The entries are evaluated in order, so `done` repeats the id that `meta` has just taken:
      // after 900, both say 901.
      return eventStream([
        ['meta', { message_id: (lastMessage += 1) }],
        ...deltasOf(text),
        ['done', { message_id: lastMessage }],
      ])
    },
  }
}
