/*
 * Checks how `dashboardTable` turns the blocks in `v4` into rows. Each test puts raw blocks
 * through `parseDashboardBlock` into the shared state, then reads a table by its name. The
 * signed-in user matters as well, since it decides whose block is read, so both are put back after
 * each test.
 */
import { afterEach, expect, test } from 'vitest'
import { resetStores } from '../../../base/resets'
import { store } from '../../../base/store'
import { v4 } from './dashboard'
import { parseDashboardBlock } from './dashboard_blocks'
import { dashboardTable } from './dashboard_tables'
import type { TableName } from './dashboard_tables'

afterEach(() => {
  store.auth = { loggedIn: false, me: null, loginBusy: false }
  resetStores()
})

/**
 * Replaces all blocks, those of other companies included, so a second call in a test leaves
 * nothing of the first.
 */
const have = (blocks: Readonly<Record<string, object>>) => {
  v4.blocks = {
    group: Object.fromEntries(
      Object.entries(blocks).map(([name, raw]) => [name, parseDashboardBlock(raw)]),
    ),
  }
}
const ok = (data: unknown) => ({ state: 'ok', data, as_of: '2026-03-01' })

// Two cases hold traps. In the top three, the entry 2 is no object and has to be dropped. In the
// age of the data, "toString" is a name that plain objects inherit, so the expected 0 shows that
// the lookup ignores inherited members; that light also has its own stop date, which wins over the
// date of the run.
test.each<[string, TableName, string, unknown, object[]]>([
  ["today's top three", 'pub_today_top3', 'today_top3', { rows: [{ a: 1 }, 2] }, [{ a: 1 }]],
  ['field notes', 'field_feedback', 'feedback', { items: [{ a: 1 }] }, [{ a: 1 }]],
  [
    'the report',
    'pub_ai_digest',
    'report',
    { report_date: 'd', summary: 's', title: 't' },
    [{ biz_date: 'd', content: 's', title: 't' }],
  ],
  [
    'an unavailable digest',
    'oa_today_digest',
    'digest',
    { available: false },
    [{ available: false }],
  ],
  ['a hidden digest', 'oa_today_digest', 'digest', { state: 'hidden' }, []],
  [
    'the age of the data',
    'derived_freshness',
    'freshness',
    {
      run: { data_as_of: 'd' },
      lights: [
        { group: 'orders', color: 'red' },
        { group_text: '订单', stop_date: 's', color: 'toString' },
      ],
    },
    [
      { dataset_name: 'orders', latest_date: 'd', stale_days: 2 },
      { dataset_name: '订单', latest_date: 's', stale_days: 0 },
    ],
  ],
])(
  'the table for %s is read from its block, and is empty if access is forbidden',
  (_, name, block, data, rows) => {
    have({ [block]: ok(data) })
    expect(dashboardTable(name)).toMatchObject(rows)
    expect(dashboardTable(name)).toHaveLength(rows.length)
    // The data stay the same and only the state changes, so the empty table must come from the
    // state.
    have({ [block]: { ...ok(data), state: 'forbidden' } })
    expect(dashboardTable(name)).toEqual([])
  },
)

test('a digest that has not been generated yet gives a row without text', () => {
  have({ digest: { state: 'not_generated', data: {} } })
  expect(dashboardTable('oa_today_digest')).toMatchObject([{ available: false, text: '' }])
})

// The first two rows name "suyan" in different fields and are kept; "lanhe" and the empty row are
// dropped, which leaves 2. Once "suyan" has its own block, even a row without a company is
// returned, because own rows aren't filtered.
test('a company without its own block gets its rows from the block of the group', () => {
  const rows = [{ company: 'suyan' }, { company_id: 'suyan' }, { company_code: 'lanhe' }, {}]
  have({ promo_budget: ok({ rows }) })
  const me = { person_no: 'P1', company_id: 'SH03', roles: [{ role: 'branch_boss' }] }
  store.auth = { loggedIn: true, me, loginBusy: false }
  expect(dashboardTable('pub_promo_budget')).toHaveLength(2)
  v4.blocks = { ...v4.blocks, suyan: { promo_budget: parseDashboardBlock(ok({ rows: [{}] })) } }
  expect(dashboardTable('pub_promo_budget')).toEqual([{}])
})
