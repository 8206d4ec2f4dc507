/*
 * Fills the dashboard store with blocks in the service's raw form and checks what the tables, the
 * brief and the judgement make of them. Each call of have replaces the whole store, so one test
 * can run through several situations without leftovers. The stores are reset after every test.
 */
import { afterEach, expect, test } from 'vitest'
import { resetStores } from '../../../base/resets'
import { v4 } from './dashboard'
import { dashboardAi, dashboardBrief } from './dashboard_ai'
import { parseDashboardBlock } from './dashboard_blocks'
import { dashboardTable } from './dashboard_tables'
import type { TableName } from './dashboard_tables'

afterEach(resetStores)

/**
 * Puts the blocks under the group, after the same parsing that dashboard_blocks offers for raw
 * blocks.
 */
const have = (blocks: Readonly<Record<string, object>>) => {
  v4.blocks = {
    group: Object.fromEntries(
      Object.entries(blocks).map(([name, raw]) => [name, parseDashboardBlock(raw)]),
    ),
  }
}
const ok = (data: unknown) => ({ state: 'ok', data, as_of: '2026-03-01' })

// Malformed rows are dropped, such as the 2 beside { a: 1 }. In the freshness case, a light
// without stop_date takes data_as_of, and red gives 2 stale days. The colour toString gives 0, so
// a name that every object inherits isn't mistaken for a known colour.
test.each<[TableName, string, unknown, object[]]>([
  ['pub_today_top3', 'today_top3', { rows: [{ a: 1 }, 2] }, [{ a: 1 }]],
  ['field_feedback', 'feedback', { items: [{ a: 1 }] }, [{ a: 1 }]],
  [
    'pub_ai_digest',
    'report',
    { report_date: 'd', summary: 's', title: 't' },
    [{ biz_date: 'd', content: 's', title: 't' }],
  ],
  ['oa_today_digest', 'digest', { available: false }, [{ available: false }]],
  ['oa_today_digest', 'digest', { state: 'hidden' }, []],
  [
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
])('the table %s comes from the block %s: %j', (name, block, data, rows) => {
  have({ [block]: ok(data) })
  expect(dashboardTable(name, 'group')).toMatchObject(rows)
  expect(dashboardTable(name, 'group')).toHaveLength(rows.length)
  // The state outweighs the data: the same content gives no rows once the block is forbidden.
  have({ [block]: { ...ok(data), state: 'forbidden' } })
  expect(dashboardTable(name, 'group')).toEqual([])
})

test('a digest that is still to be written has its row', () => {
  have({ digest: { state: 'not_generated', data: {} } })
  expect(dashboardTable('oa_today_digest', 'group')).toMatchObject([{ available: false, text: '' }])
})

test('a company without a block of its own finds its rows among those of the group', () => {
  const rows = [{ company: 'suyan' }, { company_id: 'suyan' }, { company_code: 'lanhe' }, {}]
  have({ promo_budget: ok({ rows }) })
  // Two of the four rows match, one by company and one by company_id. The row of lanhe and the row
  // that names no company are left out.
  expect(dashboardTable('pub_promo_budget', 'suyan')).toHaveLength(2)
  // Once the company has its own block, its rows are taken as they are, even one that doesn't name
  // the company.
  v4.blocks = { ...v4.blocks, suyan: { promo_budget: parseDashboardBlock(ok({ rows: [{}] })) } }
  expect(dashboardTable('pub_promo_budget', 'suyan')).toEqual([{}])
})

/**
 * The second item has no text and is dropped. The data_date is a day before the block's as_of,
 * which shows that it is preferred.
 */
const BRIEF = {
  items: [{ title: '先办', text: '发货' }, { title: '空' }, { title: '留意', text: '推广' }],
  data_date: '2026-02-28',
}

test('the sentences of the brief stand for the judgement while there is none', () => {
  have({ ai_brief: ok(BRIEF) })
  expect(dashboardBrief('group')).toMatchObject({
    status: '',
    asOf: '2026-02-28',
    items: [{ text: '发货' }, { text: '推广' }],
  })
  expect(dashboardAi('group')).toMatchObject({
    summary: { headline: '先办：发货；留意：推广' },
    asOf: '2026-02-28',
  })

  // A malformed entry in blocks becomes an empty object and keeps its place, while one in scripts
  // is dropped.
  have({
    ai_brief: ok(BRIEF),
    ai: ok({ summary: { headline: '都好' }, blocks: [1], scripts: [1, { a: 1 }] }),
  })
  expect(dashboardAi('group')).toMatchObject({
    summary: { headline: '都好', toAll: '' },
    blocks: [{}],
    scripts: [{ a: 1 }],
  })

  // A summary inside ai_brief makes the block a whole judgement, so dashboardBrief gives null and
  // dashboardAi reads the block itself.
  have({ ai_brief: ok({ summary: { headline: '整篇' } }) })
  expect([dashboardBrief('group'), dashboardAi('group')?.summary?.headline]).toEqual([null, '整篇'])

  // With no items there is no headline to stand in, so the brief has a status but the judgement is
  // null.
  have({ ai_brief: { state: 'not_generated' } })
  expect([dashboardBrief('group')?.status, dashboardAi('group')]).toEqual(['not_generated', null])
})
