/*
 * Tests how the person logged in and the choices in the top bar determine the current company and
 * the shops on offer. The tests put their data straight into the shared stores, without any
 * request, and then call the functions that derive values from them. As the stores outlive a test,
 * the login and the data are reset after each one.
 */
import { afterEach, expect, test } from 'vitest'
import type { Me } from '../../../../shared/records'
import { resetStores } from '../../../base/resets'
import { store } from '../../../base/store'
import { setTdCompany, setTdShop } from '../../../base/top_bar_state/td_view'
import { currentCid, v4 } from './dashboard'
import { parseDashboardBlock } from './dashboard_blocks'
import { currentShopOptions, tdShop } from './td_shop'

afterEach(() => {
  store.auth = { loggedIn: false, me: null, loginBusy: false }
  resetStores()
})

/**
 * `more` comes last, so it can replace the default company `SH03`, even with null.
 */
const logIn = (role: string, more: Partial<Me> = {}) => {
  const me = { person_no: 'P1', company_id: 'SH03', roles: [{ role }], ...more }
  store.auth = { loggedIn: true, me, loginBusy: false }
}

// The last column is the company's code on the analysis site, into which `currentCid` translates
// the person's own company id: `SH03` gives `suyan`.
test.each<[string, string, Partial<Me>, string]>([
  ['a boss sees their own company', 'branch_boss', {}, 'suyan'],
  ['customer service sees its own company', 'service', { company_id: 'SH01' }, 'chengxi'],
  [
    'an operator without a company sees the first company in the list',
    'operator',
    { company_id: null },
    'lanhe',
  ],
  ['head office sees the company selected in the top bar', 'hq', {}, 'motang'],
  ['an administrator sees the whole group', 'platform_admin', {}, 'group'],
  [
    'an administrator who views the client as a boss sees the company of that boss',
    'platform_admin',
    { viewing_as: true, view_role: 'branch_boss', view_company_id: 'SH02' },
    'yuanfan',
  ],
])('current company: %s', (_, role, more, company) => {
  // Both are set in every case, though just one case each may use them: the operator without a
  // company `lanhe`, head office `motang`.
  v4.companies = [{ id: 'lanhe', name: '岚禾' }]
  setTdCompany('motang')
  logIn(role, more)
  expect(currentCid()).toBe(company)
})

test('the top bar lists the online shops of the company, and one entry for all offline shops', () => {
  logIn('branch_boss')
  const shop = (shop_code: string, shop_name: string | null, ...days: string[]) => ({
    shop_code,
    shop_name,
    trend: days.map((date) => ({ date, ship_orders: 3, ship_amount: 90.5 })),
  })
  // `tm_b` comes twice, with two names and the later day first: it must be listed once, with both
  // days. The last two codes must not get entries of their own.
  const shops = [
    shop('tm_b', '中山店', '2026-03-02T00:00:00'),
    shop('tm_b', '旧名', '2026-03-01'),
    shop('tm_a', '安庆店', '2026-03-01'),
    shop('dy_c', null, '2026-03-01'),
    shop('erp:12', '门市', '2026-03-01'),
    shop('Shop1', '门市', '2026-03-01'),
  ]
  v4.blocks = { suyan: { shops: parseDashboardBlock({ state: 'ok', data: { shops } }) } }

  // The shops are in pinyin order (an, dian, zhong), with the offline entry at the end.
  expect(currentShopOptions()).toEqual([
    { value: 'tm_a', label: '安庆店' },
    { value: 'dy_c', label: '店铺名称缺数' },
    { value: 'tm_b', label: '中山店' },
    { value: 'offline', label: '线下代发' },
  ])

  const chosen = (code: string) => {
    setTdShop(code)
    return [tdShop.code, tdShop.name, tdShop.days.length]
  }
  expect(['tm_b', 'offline', 'erp:12', ''].map(chosen)).toEqual([
    ['tm_b', '中山店', 2],
    ['offline', '线下代发', 0],
    [null, '', 0],
    [null, '', 0],
  ])
  // The days must be sorted, as the later one was given first. A profit that wasn't sent is null,
  // not 0.
  setTdShop('tm_b')
  expect(tdShop.days[0]).toEqual({ date: '2026-03-01', orders: 3, amount: 90.5, profit: null })
})
