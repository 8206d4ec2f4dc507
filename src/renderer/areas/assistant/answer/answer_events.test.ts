/*
 * Runs event sequences through the reducer and checks the resulting answer, then does the same for
 * stored answers, the progress line and chart options. Most tests start from one frozen empty
 * answer, which no event may change, so they stay independent of each other.
 */
import { expect, test } from 'vitest'
import { newV2Answer } from './ai_answer'
import { answerFromV2History, reduceV2Answer } from './answer_events'
import { chartOptionOf } from './chart_option'
import { progressLine } from './progress'

const START = newV2Answer(0)
/**
 * Folds the events from left to right, each one applied to the answer that the previous one
 * returned.
 */
const after = (...events: [event: string, data: unknown][]) =>
  events.reduce((answer, [event, data]) => reduceV2Answer(answer, event, data), START)

// Step `a` has no status and so starts as running, until `b` completes it. Its later update
// replaces the whole step instead of merging: the label falls back to the ID, and 20.7 ms becomes
// 20. The step without an ID is ignored.
test('a running step completes the previous step, and updating a step keeps its position', () => {
  const { steps } = after(
    ['step', { id: 'a', label: '查订单' }],
    ['step', { id: 'b', status: 'running', tool: { label: '订单表' } }],
    ['step', { id: 'a', status: 'done', ms: 20.7, detail: '共 3 张' }],
    ['step', { label: '没有编号' }],
  )
  expect(steps).toEqual([
    { id: 'a', label: 'a', status: 'done', ms: 20, detail: '共 3 张' },
    { id: 'b', label: 'b', status: 'running', ms: 0, detail: '订单表' },
  ])
})

// The empty piece and the event that isn't an object add nothing.
test('streamed text keeps line breaks that arrive on their own', () => {
  const answer = after(
    ['delta', { text: '1. 先看' }],
    ['delta', { text: '\n' }],
    ['delta', { text: '' }],
    ['delta', 'rubbish'],
    ['delta', { text: '2. 再问' }],
  )
  expect(answer).toMatchObject({ status: 'streaming', text: '1. 先看\n2. 再问' })
})

// The chart shares the reference `T1` but not the kind, so it is a separate block. The second
// table takes the place of the first and stays ahead of the chart. An unknown direction is read as
// null.
test('a streamed table keeps columns without a heading, and replaces its earlier version', () => {
  const table = { kind: 'table', ref: 'T1', columns: ['店铺', '', '利润'], rows: [['甲', null, 3]] }
  const { blocks } = after(
    ['block', { ...table, rows: [] }],
    ['block', { kind: 'chart', id: 'T1', title: '走势' }],
    ['block', { ...table, column_meta: [null, { value_kind: 'change', direction: 'up' }] }],
    ['block', { kind: 'video', ref: 'T2' }],
  )
  expect(blocks).toMatchObject([
    {
      title: '数据表',
      columns: ['店铺', '', '利润'],
      rows: [['甲', '', '3']],
      columnMeta: [null, { direction: null, valueKind: 'change' }],
    },
    { kind: 'chart', ref: 'T1', title: '走势' },
  ])
})

// Follow-ups may arrive as a bare array. The later empty list doesn't erase them, and an empty
// background event gets the default time and text.
test('follow-ups, a question, background work and missing data are read into the answer', () => {
  expect(
    after(
      ['followups', ['甲', '', '乙', '丙', '丁']],
      ['followups', { items: [] }],
      ['ask_user', { question: '哪家店？', options: ['1', '2', '3', '4', '5', '6'] }],
      ['background', {}],
      ['gap', { missing: '退款原因' }],
    ),
  ).toMatchObject({
    followups: ['甲', '乙', '丙'],
    askUser: { options: ['1', '2', '3', '4'], allowFreeText: true },
    background: { etaMinutes: 2, text: '已转后台，算完用 OA 提醒推给你' },
    gap: { missing: '退款原因' },
  })
})

// The title from the earlier `skill` event wins over `x`, while the version comes from `done`. The
// second, empty `done` event keeps all of it.
test('the last event makes an answer done, stopped or failed, and an unknown event fails it', () => {
  const skill = { name: 'profit', title: '利润拆解' }
  const done = {
    conversation_id: 7,
    message_id: 9,
    tier: 'pro',
    skills: [{ ...skill, title: 'x', version: '2' }],
  }
  expect(after(['skill', skill], ['done', done], ['done', {}])).toMatchObject({
    status: 'done',
    conversationId: 7,
    messageId: 9,
    tier: 'pro',
    skills: [{ title: '利润拆解', version: '2' }],
  })
  expect(after(['error', { detail: '断了', ended: 'stopped' }])).toMatchObject({
    status: 'stopped',
    error: null,
  })
  expect(after(['error', { detail: '断了', ended: 'timeout' }])).toMatchObject({
    status: 'failed',
    error: '断了',
  })
  // `toString` exists on every plain object, so this fails if event names are looked up among
  // inherited properties.
  expect(after(['toString', null])).toMatchObject({ status: 'failed' })
})

// The tier is stored as `model_tier`, unlike `tier` in the stream. The entry 1 is no block and is
// dropped.
test('a stored answer is read with its text and tables, or a message if pending or failed', () => {
  const stored = {
    id: 9,
    content: '好',
    model_tier: 'eco',
    blocks: [{ kind: 'table', ref: 'T1' }, 1],
  }
  expect(answerFromV2History(stored, START)).toMatchObject({
    status: 'done',
    text: '好',
    messageId: 9,
    tier: 'eco',
    blocks: [{ ref: 'T1' }],
  })
  expect(answerFromV2History({ state: 'pending' }, START)).toMatchObject({
    status: 'thinking',
    stateNote: '回答还没写完，后台完成后会出现在这里',
  })
  expect(answerFromV2History({ state: 'failed' }, START).error).toBe('这次提问没有成功，请稍后再试')
})

test('the progress line names the running step, and at the end counts the steps that read data', () => {
  // Each step starts as running and completes the one before, so only the last ID is still
  // running.
  const steps = (...ids: string[]) =>
    after(...ids.map((id): [string, unknown] => ['step', { id, label: `查${id}` }]))
  expect(progressLine(START, true)).toBe('正在理解问题…')
  expect(progressLine(steps('orders'), true)).toBe('查orders…')
  // `scope` is running but isn't named, and step events leave the status at `thinking`, hence the
  // general text.
  expect(progressLine(steps('orders', 'scope'), true)).toBe('正在整理分析…')
  expect(progressLine(steps('understand', 'orders', 'think2', 'profit'), false)).toBe(
    '查了 2 项数据',
  )
  expect(progressLine(START, false)).toBeNull()
})

// The longest label has exactly six characters, the limit for showing labels unrotated and
// unwrapped. The empty label stays, so that the values keep their positions.
test('missing chart values are gaps in a bar chart, and 0 in a pie', () => {
  const chart = {
    labels: ['一月', '', '二月合计加一'],
    series: [{ name: '利润', data: [1, null, 'x'] }],
  }
  expect(chartOptionOf(chart)).toMatchObject({
    xAxis: { data: ['一月', '', '二月合计加一'], axisLabel: { rotate: 0 } },
    series: [{ type: 'bar', data: [1, null, null] }],
  })
  expect(chartOptionOf({ ...chart, type: 'pie' })).toMatchObject({
    series: [{ data: [{ value: 1 }, { value: 0 }, { value: 0 }] }],
  })
  // An option from the service is returned as it is, even though there are no labels.
  expect(chartOptionOf({ option: { series: [] }, labels: [] })).toEqual({ series: [] })
  expect([chartOptionOf({ ...chart, labels: [] }), chartOptionOf('bar')]).toEqual([null, null])
})
