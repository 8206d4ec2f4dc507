/*
 * Checks the path from typed or received figures to what the screen shows. Typed text goes through
 * `plainFigure` and `enteredValues`, which decide what may be submitted. Responses go through the
 * two parsers, and a parsed summary then feeds `companyRows`, `standingOf` and `detailRows`. The
 * parsers treat malformed data differently: one bad question voids the user's own list, but in the
 * summary it only marks its company. The fixtures set the service's `matched` flag separately from
 * the figures, so the two can disagree.
 */
import { describe, expect, test } from 'vitest'
import { companyRows, detailRows, standingOf } from './conclusions'
import { item, summaryItem } from './testing'
import { parseVerificationMine, parseVerificationSummary } from './verification_records'
import type { VerificationKind } from './verification_records'
import { enteredValues, plainFigure } from './verification_rules'

// Counts become numbers, so '007' gives 7, while amounts stay as typed text and keep their zeros.
// Limits are inclusive: 2,000,000,000 for a count and 12 digits before the point for an amount.
// Only `profit` accepts a minus sign. A `shipment` needs both figures, so a missing amount voids
// the valid count too.
test.each<[VerificationKind, Record<string, string>, unknown]>([
  ['pending_shipment', { count: ' 12 ' }, { count: 12 }],
  ['pending_shipment', { count: '007' }, { count: 7 }],
  ['pending_shipment', { count: '2000000000' }, { count: 2_000_000_000 }],
  ['pending_shipment', { count: '2000000001' }, null],
  ['pending_shipment', { count: '1.0' }, null],
  ['pending_shipment', { count: '-1' }, null],
  ['promotion', { amount: '0999.50' }, { amount: '0999.50' }],
  ['promotion', { amount: '999999999999.99' }, { amount: '999999999999.99' }],
  ['promotion', { amount: '1000000000000' }, null],
  ['promotion', { amount: '12.345' }, null],
  ['promotion', { amount: '.5' }, null],
  ['promotion', { amount: '5.' }, null],
  ['promotion', { amount: '-5' }, null],
  ['profit', { amount: '-5' }, { amount: '-5' }],
  ['shipment', { count: '3', amount: '10' }, { count: 3, amount: '10' }],
  ['shipment', { count: '3' }, null],
])(
  'for a %s question, the typed figures %o give the values %o (null if invalid)',
  (kind, texts, values) => {
    expect(enteredValues(kind, texts)).toEqual(values)
  },
)

// NFKC normalization turns the full-width ￥ and digits into plain ones before the pattern is
// tried. Commas go only if they separate groups of three digits, so '12,34' comes back untouched.
test.each([
  ['￥12,345.60', '12345.60'],
  ['-￥ 1,234,567 ', '-1234567'],
  ['12 34', '12 34'],
  ['１２３．５', '123.5'],
  ['12,34', '12,34'],
  ['1.2万', '1.2万'],
])('the pasted figure %s becomes %s', (copied, plain) => {
  expect(plainFigure(copied)).toBe(plain)
})

test('missing totals are counted from the questions, and a response with a malformed question is rejected', () => {
  const mine = { week_start: '2026-03-02', due_date: '2026-03-08', streak: 3 }
  const items = [item(), item({ id: 2, company_id: 'SH01' })]
  // The two questions name SH03 and SH01, which gives two distinct companies. A total sent by the
  // service wins over the count, as the 9 below shows.
  expect(parseVerificationMine({ ...mine, items })).toMatchObject({ total: 2, companyCount: 2 })
  expect(parseVerificationMine({ ...mine, items, total: 9 })).toMatchObject({ total: 9 })
  expect(
    parseVerificationMine({ ...mine, items: [item(), item({ instructions: null })] }),
  ).toBeNull()
})

describe('summary for head office', () => {
  const company = (items: unknown, more = {}) => ({
    company_id: 'SH03',
    company_name: '素岩',
    streak: 1,
    items,
    ...more,
  })
  // `expect.fail` throws, so callers get a summary that is never null.
  const summaryOf = (...companies: unknown[]) => {
    const summary = parseVerificationSummary({ companies })
    return summary ?? expect.fail('the summary could not be parsed')
  }

  const right = summaryItem()
  const differs = summaryItem({ matched: false })
  // An open question has to send `matched: null` explicitly; without the key, the parser would
  // reject the question.
  const open = summaryItem({ submitted: false, matched: null, values: null })
  const noVerdict = summaryItem({ matched: null })
  // Three decimals make '12.345' an unreadable figure, so the system amount becomes null and
  // outweighs `matched: true`.
  const noSystem = summaryItem({ system_values: { amount: '12.345' } })

  // A bare `item()` counts as malformed here because it has no `system_values`. An empty company
  // shares the text 全对上 with a matching one, and only the standing tells them apart.
  test.each<[string, unknown, string, string]>([
    ['only matching figures give 全对上', company([right, right]), '全对上', 'right'],
    ['one mismatch gives 1 项对不上', company([right, differs]), '1 项对不上', 'bad'],
    ['one unanswered question gives 1 项待填写', company([right, open]), '1 项待填写', 'unfilled'],
    [
      'an answer that is not compared yet gives 1 项待补系统数',
      company([right, noVerdict]),
      '1 项待补系统数',
      'unknown',
    ],
    [
      'a match without a system figure gives 1 项待补系统数',
      company([noSystem]),
      '1 项待补系统数',
      'unknown',
    ],
    ['a company without questions gives 全对上', company([]), '全对上', 'none'],
    [
      'data that are marked as invalid give 缺数',
      company([right], { invalid: true }),
      '缺数',
      'invalid',
    ],
    ['one malformed question gives 缺数', company([right, item()]), '缺数', 'invalid'],
    ['a malformed company gives 缺数', null, '缺数', 'invalid'],
  ])('%s', (_, raw, result, standing) => {
    const summary = summaryOf(raw)
    expect([companyRows(summary)[0]?.result, standingOf(summary).kind]).toEqual([result, standing])
  })

  test('a company with malformed data does not hide the other companies', () => {
    // Both SH03 entries stay, as companies are not merged by id. The third lacks `streak`, so it
    // becomes a placeholder with its own id and name. The number 7 has neither and is named after
    // its index, 3.
    const { companies } = summaryOf(
      company([right]),
      company([right, item()]),
      { company_id: 'SH01', company_name: '橙溪', items: [] },
      7,
    )
    expect(companies.map(({ companyId, failure }) => [companyId, failure])).toEqual([
      ['SH03', null],
      ['SH03', '这家有 1 条数据没取到或不合格'],
      ['SH01', '这家数据没取到或不合格'],
      ['invalid-3', '这家数据没取到或不合格'],
    ])
  })

  test('differences are exact to the cent, and highlighted only for a mismatch', () => {
    const shipment = (values: object, system_values: object) =>
      summaryItem({ kind: 'shipment', values, system_values, matched: false })
    // Each question gives one row per figure, count before amount: 10 - 12 is -2 and 100 - 99.5 is
    // 0.50. The second question has no system count, hence the dash, and its 0.1 + 0.2 still
    // equals 0.30 to the cent. The last one differs by 0.25 but counts as matched, so it isn't
    // highlighted.
    const { companies } = summaryOf(
      company([
        shipment({ count: 10, amount: '100' }, { count: 12, amount: 99.5 }),
        shipment({ count: 3, amount: '0.30' }, { amount: 0.1 + 0.2 }),
        summaryItem({ values: { amount: '12.25' } }),
      ]),
    )
    const rows = companies.flatMap(detailRows)
    expect(rows.map(({ difference, differs: apart }) => [difference, apart])).toEqual([
      ['-2', true],
      ['￥0.50', true],
      ['—', false],
      ['￥0.00', false],
      ['-￥0.25', false],
    ])
  })
})
