/*
 * Pins down how evidence from the service becomes text, which materials are accepted for a task,
 * and which rechecks belong to a row. The inputs are raw responses, so the tests also cover how
 * malformed or foreign data is turned away.
 */
import { expect, test } from 'vitest'
import { evidenceText } from './evidence_text'
import { evidenceBundleOf, hasMaterials } from './execution_package'
import { recheckItemsForRow } from './recheck_items'

test('nested evidence becomes labelled lines of text, and too many levels are cut off', () => {
  // Nests eight records, at levels 0 to 7. The innermost one is past `MAX_LEVELS`, which is 6, and
  // is replaced by the message; seven records would still reach 'end'.
  const deep = Array.from({ length: 8 }).reduce<unknown>((inner) => ({ text: inner }), 'end')
  expect([evidenceText({ metric: [1234.5, false], other: null }), evidenceText(deep)]).toEqual([
    '指标：1,234.5\n否\nother：缺数',
    expect.stringContaining('内容层级过多'),
  ])
})

test('materials are shown only if available, and a response about another task is rejected', () => {
  const response = {
    todo_id: 7,
    available: true,
    evidence: { execution_package: { scripts: '您好' } },
  }
  const bundle = evidenceBundleOf(response, 7)
  expect(bundle?.materials).toEqual([{ label: '沟通话术', text: '您好' }])
  expect(
    [response, { ...response, available: false }].map((each) => {
      const own = evidenceBundleOf(each, 7)
      return own && hasMaterials(own)
    }),
  ).toEqual([true, false])
  // The id must match and `available` must be a real boolean, so the string 'true' is rejected.
  expect([
    evidenceBundleOf(response, 8),
    evidenceBundleOf({ ...response, available: 'true' }, 7),
  ]).toEqual([null, null])
})

test('a row shows its own rechecks and those of the whole task, and a row for a shop shows all rechecks', () => {
  const nodes = [
    { row_key: 'a', recheck_day: 7, verdict: '见效' },
    { row_key: 'a', recheck_day: 7, verdict: '变差' },
    { recheck_day: 14 },
    { row_key: 'b', recheck_day: 7 },
  ]
  const states = (...keys: string[]) => recheckItemsForRow(nodes, keys).map(({ state }) => state)
  // The node without a `row_key` belongs to the whole task and is kept, while the one of row b is
  // dropped.
  expect(states('a', 'c')).toEqual(['见效', '变差', '待回查'])
  expect([states('shop:1').length, states().length]).toEqual([4, 0])
})
