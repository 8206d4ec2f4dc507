/*
 * Runs the functions that turn dialog input into request bodies, and compares either the finished
 * body or the reason for refusal. The first half covers reasons, reports, outcomes, clearance and
 * recall forms one by one; the second half covers product answers and the requests for selected
 * rows. No dialog, network or clock takes part: the day is a fixed string passed in as an
 * argument, so the date limits are exact. Most forms start from an empty form and override only
 * what a case is about.
 */
import { describe, expect, test } from 'vitest'
import { cardRowsOf } from '../../shared/card_rows'
import { JST_BOSS_CATEGORY, JST_OPS_CATEGORY, jstBody } from '../../shared/product_follow'
import { cardRowBody } from './card_row_body'
import type { CardRowForm } from './card_row_body'
import { clearanceBody, emptyClearance } from './clearance'
import { changeContact, emptyRecall, recallBody } from './recall'
import { emptyOutcome, emptyReport, outcomeBody, reasonBody, reportBody } from './task_bodies'
import type { OutcomeForm, ReportForm } from './task_bodies'

/**
 * The last allowed day for a report is 2026-03-01, which is 30 days earlier, so 2026-02-28 is just
 * outside the limit.
 */
const TODAY = '2026-03-31'

/**
 * The note is filled in by default because `reportBody` checks it before the evidence and the
 * date; with an empty note, the date cases would stop at the wrong message.
 */
const report = (more: Partial<ReportForm>) =>
  reportBody({ ...emptyReport(), note: '已补货', ...more }, TODAY)
const outcome = (more: Partial<OutcomeForm>) => outcomeBody({ ...emptyOutcome(), ...more })

describe('reasons, reports and outcomes', () => {
  // The calls in the second column run while the table is built, so an exception there breaks the
  // whole table and not just one case.
  test.each([
    [
      'a reason for blocking without explanation',
      reasonBody('block', 'wait_boss', ' '),
      { reason: '等老板拍板', reason_code: 'wait_boss' },
    ],
    [
      'a reason for dropping that is only for blocking',
      reasonBody('drop', 'wait_boss', '缺货'),
      '先选一个原因',
    ],
    [
      'the reason 其他 without explanation',
      reasonBody('drop', 'other', ' '),
      '选了「其他」要写一句原因',
    ],
    [
      'a report of work done 30 days ago',
      report({ note: ' 已补货 ', acted_on: '2026-03-01' }),
      { note: '已补货', evidence: '', acted_on: '2026-03-01' },
    ],
    ['a report of work done 31 days ago', report({ acted_on: '2026-02-28' }), '最多补 30 天前的'],
    [
      'a report with a date in the future',
      report({ acted_on: '2026-04-01' }),
      '实际做的日期不能晚于今天',
    ],
    [
      'a report of partial work',
      report({ evidence: '单号', partial: true }),
      { note: '已补货', evidence: '单号', partial: true },
    ],
    [
      'a promise to pay on a past date',
      outcome({ outcome_code: 'promise_pay', promise_date: '2020-01-01' }),
      { outcome_code: 'promise_pay', promise_date: '2020-01-01' },
    ],
    [
      'a promise to pay without a date',
      outcome({ outcome_code: 'promise_pay' }),
      '选了「答应付款」要选付款日期',
    ],
    [
      'the outcome 其他 without a note',
      outcome({ outcome_code: 'other', outcome_note: ' ' }),
      '选了「其他」要写一句话',
    ],
  ])('%s gives $2', (_, check, expected) => {
    // A check yields a body or an issue, so one expression covers accepted and refused input.
    // `toEqual` ignores keys that are undefined, but it would still notice an unexpected `partial:
    // false`.
    expect(check.body ?? check.issue?.message).toEqual(expected)
  })
})

test('the clearance form checks and sends peak months only for seasonal stock that is kept', () => {
  // Everything but the action and the seasonal fields is valid here, so the result of a check
  // depends only on what the case adds.
  const form = {
    ...emptyClearance(),
    clear_reason: '滞销',
    execute_method: '打折',
    execute_date: '2026-04-02',
  }
  const check = (more: object) => {
    const { body, issue } = clearanceBody({ ...form, ...more })
    return issue?.message ?? [body?.seasonal, body?.peak_months]
  }
  const seasonal = { clear_action: 'keep', seasonal: true }
  // Mixed separators and the suffix 月 are accepted. "01月" and "1" are the same month, so four
  // entries become three, in ascending order.
  expect(check({ ...seasonal, peak_months: '11，12、01月 1' })).toEqual([true, '1,11,12'])
  expect(check({ ...seasonal, peak_months: '13' })).toMatch(/^旺季月份写成/)
  expect(check({ ...seasonal, peak_months: ' ' })).toMatch(/^勾了季节品/)
  // The same "13" that was refused for kept stock does no harm here: for stock to be cleared, the
  // seasonal flag is sent as false and the months are left out unread.
  expect(check({ clear_action: 'clear', seasonal: true, peak_months: '13' })).toEqual([
    false,
    undefined,
  ])
})

test.each([
  [
    'a response from a customer who was not reached is refused',
    { contact: 'unreachable', response: 'return' },
    'response',
  ],
  ['contact and response are enough', { contact: 'phone', response: 'lost' }, null],
  [
    'an optional date must not be in the past',
    { contact: 'phone', response: 'lost', next_date: '2026-03-30' },
    'next_date',
  ],
  [
    '"nothing done" is refused together with other actions',
    { contact: 'phone', response: 'lost', actions: ['none', 'coupon'] },
    'actions',
  ],
])('in a light recall record, %s', (_, form, field) => {
  // The last argument selects the light record. The full record, tested further down, leaves it
  // out and then needs more fields.
  const { body, issue } = recallBody({ ...emptyRecall(), ...form }, TODAY, true)
  // Turns "no issue" into null, so that a null in the table means that the form is accepted.
  expect(issue?.field ?? null).toBe(field)
  // Reason and actions that were not entered are sent as null, not as an empty text or list.
  if (field === null) expect(body).toMatchObject({ recall_reason: null, recall_actions: null })
})

test('changing the contact of a recall record clears a response that does not fit, or selects the only one that does', () => {
  // Builds a grid with one line per contact and one column per response. After "phone", `lost`
  // stays and `no_response` is cleared; after "unreachable", both end as `no_response`, the only
  // response that fits.
  const responses = ['phone', 'unreachable'].map((contact) =>
    ['lost', 'no_response'].map((response) => changeContact({ response }, contact).response),
  )
  expect(responses).toEqual([
    ['lost', ''],
    ['no_response', 'no_response'],
  ])
})

test('a full recall record needs all fields, and the first missing one is reported', () => {
  // Response and next date are both missing, which shows that the response is reported first.
  const form = {
    ...emptyRecall(),
    contact: 'phone',
    reason: 'price',
    reason_note: '太贵',
    actions: ['coupon'],
  }
  expect(recallBody(form, TODAY).issue?.field).toBe('response')
  // A next date of today is accepted; only earlier days count as past.
  const complete = { ...form, response: 'consider', next_date: TODAY }
  expect(recallBody(complete, TODAY).body).toMatchObject({ recall_next_date: TODAY })
})

/**
 * A blank answer that the cases override. The spreads are shallow, so the cases share the same
 * `recall` and `action_codes` objects: replace them in a case, never change them in place.
 */
const FORM: CardRowForm = {
  note: '',
  outcome_code: '',
  outcome_note: '',
  promise_date: '',
  decision_code: '',
  skip_reason_code: '',
  assigned_shop_code: '',
  action_codes: [],
  link_id: '',
  recall: emptyRecall(),
}

// The link cases sit at the lower limit: five digits are refused and six are accepted. The leading
// zero of "012345" has to survive, so the number must stay a text.
test.each([
  [JST_BOSS_CATEGORY, { decision_code: 'follow' }, '跟进请指定交给本公司哪家店'],
  [
    JST_BOSS_CATEGORY,
    { decision_code: 'not_follow', skip_reason_code: 'other' },
    '理由选「其他」时请写明说明',
  ],
  [JST_BOSS_CATEGORY, { decision_code: 'already_owned' }, { decision_code: 'already_owned' }],
  [JST_OPS_CATEGORY, { action_codes: ['no_action', 'listed'] }, '「暂不动作」不能和其他动作一起选'],
  [
    JST_OPS_CATEGORY,
    { action_codes: ['listed'], link_id: '12345' },
    '链接编号要填我方 1688 商品 ID（6～20 位数字）',
  ],
  [
    JST_OPS_CATEGORY,
    { action_codes: ['listed'], link_id: '012345' },
    { action_codes: ['listed'], link_id: '012345' },
  ],
])('a row of category %s with the answer %j gives %j', (category, more, expected) => {
  const check = jstBody(category, { ...FORM, ...more }, '')
  expect(check.body ?? check.issue?.message).toEqual(expected)
})

test('row requests keep stage and revision, and invalid rows or missing answers are refused', () => {
  // A row that passes all general checks, before `cardRowsOf` reads it. The revision is a text
  // here and must come out as the same text.
  const raw = (row_key: string, more: object = {}) => ({
    row_key,
    stage: 1,
    revision: '3',
    columns: {},
    actions: ['handle', 'accept', 'reject'],
    ...more,
  })
  // Without a category or a rule form, only the checks that apply to rows of any kind are left.
  const deps = { category: null, today: TODAY, hasRuleForm: false }
  const check = (rows: object[], action: 'handle' | 'accept' | 'reject', form = {}) => {
    const { body, issue } = cardRowBody(cardRowsOf(rows), action, { ...FORM, ...form }, deps)
    return issue?.message ?? body
  }
  expect(check([raw('a')], 'accept')).toEqual({
    rows: [{ row_key: 'a', stage: 1, revision: '3' }],
    result: '',
  })
  // The cases and messages pair up by position. One row that needs a recall record is enough to
  // refuse the whole selection, and the outcome case has a note so that only the outcome is
  // missing.
  expect([
    check([], 'handle'),
    check([raw('a'), raw('a')], 'handle'),
    check([raw('a', { actions: null })], 'handle'),
    check([raw('a')], 'reject'),
    check([raw('a', { need_recall: true }), raw('b')], 'handle'),
    check([raw('a', { need_outcome: true })], 'handle', { note: '打了电话' }),
  ]).toEqual([
    '请先勾选要办理的行',
    '选择里有重复的行，请重新选择',
    '有行的状态或办理权限已变化，请刷新后重新选择',
    '请写明退回原因',
    '召回要一个客户一个客户填',
    '先选一个跟进结果',
  ])
})
