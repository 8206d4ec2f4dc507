/*
 * Runs `loadV4` against a fake `mv.api` and checks what ends up in `v4` and in the top bar's list
 * of shops. A complete load makes two requests: the first without a `block` parameter, the second
 * with a comma-separated list of block names. The tests steer the answers through the variables
 * `status`, `lost`, `blocks` and `companies`, which the fake service reads anew for each request.
 * The clock is fake as well, so retries and the ten-minute limit take no real time.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { watch } from 'vue'
import type { ApiRequest } from '../../../../shared/records'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { resetStores } from '../../../base/resets'
import { store } from '../../../base/store'
import { setTdCompany, setTdPeriod, setTdShop } from '../../../base/top_bar_state/td_view'
import { dashboardBlock, dashboardGap, dashboardRange, v4 } from './dashboard'
import { loadV4 } from './dashboard_load'
import { currentShopOptions } from './td_shop'

const MINUTE = 60_000

/**
 * A metric may be null, but an unknown key makes the whole block invalid, as a test below shows by
 * adding `profit`.
 */
const METRICS = {
  ship_amount: { cur: 10, prev: 8 },
  promo_cost: null,
  orders_paid: null,
  orders_shipped: null,
  dropship_buyers: null,
  all_buyers: null,
  new_dropship_buyers: null,
}
const ok = (data: unknown) => ({ state: 'ok', data, as_of: '2026-03-01' })
const range = (metrics: object = METRICS) =>
  ok({
    period: '7d',
    from: '2026-02-23',
    to: '2026-03-01',
    data_date: '2026-03-01',
    coverage: {},
    metrics,
  })

/**
 * The blocks that the first request returns. `company_ranges` holds a block within a block, which
 * `withBlocks` stores as the `kpi_range` of `suyan`.
 */
const GOOD: Readonly<Record<string, unknown>> = {
  kpi_range: range(),
  company_ranges: ok({ suyan: range() }),
  ai_brief: ok({ items: [] }),
  shops: ok({
    shops: [{ shop_code: 'tm_a', shop_name: '安庆店', trend: [{ date: '2026-03-01' }] }],
  }),
  today_top3: ok({ rows: [] }),
}

/** The status of the service's responses. */
let status = 200
/** How many of the next requests fail to reach the service. */
let lost = 0
let blocks = GOOD
let companies: unknown
let requests: (ApiRequest['params'] & object)[] = []

beforeEach(() => {
  vi.useFakeTimers()
  status = 200
  lost = 0
  blocks = GOOD
  companies = ok({ items: [{ company_id: 'suyan', company_name: '素岩' }] })
  requests = []
  vi.stubGlobal('mv', {
    async api({ params = {} }: ApiRequest) {
      // Recorded before the outcome is decided, so failed attempts count too. The test of the
      // retries relies on this.
      requests.push(params)
      if (lost > 0) {
        lost -= 1
        return errorResponse(0)
      }
      if (status !== 200) return errorResponse(status)
      // The second request gets an `ok` block with empty data for each name it asks for.
      const wanted = typeof params.block === 'string' ? params.block.split(',') : null
      const data = {
        companies,
        blocks: wanted ? Object.fromEntries(wanted.map((name) => [name, ok({})])) : blocks,
      }
      return okResponse(data)
    },
  })
  // Head office is the one role that can select another company, which the test of the filters
  // needs.
  store.auth = {
    loggedIn: true,
    me: { person_no: 'P1', roles: [{ role: 'hq' }] },
    loginBusy: false,
  }
})
afterEach(() => {
  resetStores()
  store.auth = { loggedIn: false, me: null, loginBusy: false }
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

/**
 * The load is awaited only after the timers have run: with a fake clock, a pause inside it would
 * otherwise never end.
 */
async function load() {
  const loaded = loadV4()
  await vi.runAllTimersAsync()
  await loaded
}

const shopNames = () => currentShopOptions().map(({ label }) => label)

test('the dashboard is loaded only once within ten minutes', async () => {
  // Not awaited, so the next call comes while this load is running. Together they must make just
  // two requests.
  void loadV4()
  await load()
  expect(requests.map(({ block }) => typeof block)).toEqual(['undefined', 'string'])
  expect(v4).toMatchObject({
    asOf: '2026-03-01',
    companies: [{ id: 'suyan', name: '素岩' }],
    stale: null,
    loading: false,
    blockLoading: [],
  })
  expect(shopNames()).toEqual(['安庆店', '线下代发'])
  expect(dashboardRange('suyan')?.metrics.ship_amount).toMatchObject({ cur: 10, prev: 8 })

  // After five minutes the data still count as fresh. After ten, both requests are sent again,
  // which makes four.
  vi.advanceTimersByTime(5 * MINUTE)
  await load()
  expect(requests).toHaveLength(2)
  vi.advanceTimersByTime(5 * MINUTE)
  await load()
  expect(requests).toHaveLength(4)
})

test('changing a filter discards the load that is running, but keeps the names of the shops', async () => {
  await load()
  setTdPeriod('month')
  blocks = { ...GOOD, today_top3: ok({ rows: ['old'] }) }
  // Left running, so the check below sees the state before any response. The figures for the old
  // filter are gone at once, while the shops and the last day stay.
  void loadV4()
  expect([shopNames().length, dashboardBlock('kpi_range'), v4.asOf]).toEqual([
    2,
    undefined,
    '2026-03-01',
  ])

  setTdShop('tm_a')
  blocks = GOOD
  await load()
  expect(dashboardBlock('today_top3')?.data).toEqual({ rows: [] })
  // After the two requests of the first load come one of the discarded load, which never gets to
  // its second request, and two of the load for the selected shop.
  expect(requests.slice(2)).toMatchObject([
    { period: 'month' },
    { period: 'month', shop_code: 'tm_a' },
    { period: 'month', shop_code: 'tm_a' },
  ])
  setTdCompany('suyan')
  await load()
  expect(requests.at(-1)).toMatchObject({
    company: 'suyan',
    block: expect.stringMatching(/,report$/),
  })
})

test('after a shop has been selected, the top bar still lists the other shops', async () => {
  const shop = (shop_code: string) => ({ shop_code, shop_name: shop_code, trend: [{}] })
  blocks = { ...GOOD, shops: ok({ shops: [shop('tm_a'), shop('tm_b')] }) }
  await load()
  setTdShop('tm_a')
  // For a selected shop the service sends that shop alone, so the full list has to survive from
  // the load before.
  blocks = { ...GOOD, shops: ok({ shops: [shop('tm_a')] }) }
  await load()
  expect(shopNames()).toEqual(['tm_a', 'tm_b', '线下代发'])
})

test('setting the system clock back does not delay the next load', async () => {
  await load()
  // By the system clock, the last load is then 49 minutes in the future. The data must still count
  // as more than ten minutes old.
  vi.setSystemTime(Date.now() - 60 * MINUTE)
  vi.advanceTimersByTime(11 * MINUTE)
  await load()
  expect(requests).toHaveLength(4)
})

test('requests are retried while offline, and after the last retry the old data are marked as stale', async () => {
  lost = 1
  await load()
  // The lost attempt, its retry and the second request make three.
  expect([requests.length, v4.stale]).toEqual([3, null])
  const { okAt } = v4

  vi.advanceTimersByTime(11 * MINUTE)
  // Four requests follow: the three lost ones and one that gets through. That one doesn't make the
  // load complete, so `okAt` keeps its earlier time and `shops` its earlier data.
  lost = 3
  await load()
  expect(requests).toHaveLength(7)
  expect(v4).toMatchObject({ stale: 'offline', okAt, asOf: '2026-03-01' })
  expect(dashboardBlock('shops')).toMatchObject({ state: 'stale', message: '网络连接失败' })
  expect(shopNames()).toEqual(['安庆店', '线下代发'])

  // No time has passed since the failed load, so a failure must not start the ten minutes anew.
  await load()
  expect(v4.stale).toBeNull()
  expect(dashboardBlock('shops')?.state).toBe('ok')
})

test.each<[string, unknown, string]>([
  ['missing', undefined, '聚合接口未返回该区块'],
  ['malformed', [], '数据格式不对'],
  ['unavailable', { state: 'unavailable', message: '正在补数' }, '正在补数'],
])('a block that is %s does not affect the other blocks', async (_, broken, message) => {
  // Each block is broken in turn. The reset matters: with data from an earlier round, `settled`
  // would turn an unavailable block into a stale one and keep its data.
  for (const name of Object.keys(GOOD)) {
    resetStores()
    const others = Object.keys(GOOD).filter((each) => each !== name)
    // Leaves out an undefined block altogether. The empty array is truthy, so it stays and is read
    // as malformed.
    blocks = Object.fromEntries(
      Object.entries({ ...GOOD, [name]: broken }).filter(([, each]) => each),
    )
    await load()
    expect(v4.stale, name).toBe('error')
    expect(dashboardGap(name), name).toBe(message)
    for (const other of others)
      expect(dashboardBlock(other)?.state, `${other} without ${name}`).toBe('ok')
  }
})

// Each case changes one variable of the fake service. A forbidden block is a regular answer and
// leaves `stale` null, whereas a missing list of companies makes the load incomplete even though
// the blocks arrived.
test.each<[string, () => void, Partial<typeof v4>]>([
  [
    'a refused block is not an error',
    () => (blocks = { ...GOOD, shops: { state: 'forbidden' } }),
    { stale: null },
  ],
  [
    'key figures with an unknown metric are an error',
    () => (blocks = { ...GOOD, kpi_range: range({ ...METRICS, profit: null }) }),
    { stale: 'error' },
  ],
  [
    'a missing list of companies is an error',
    () => (companies = undefined),
    { stale: 'error', companies: [] },
  ],
  ['a refused request loads nothing', () => (status = 403), { stale: 'refused', asOf: null }],
  ['status 500 is an outage, not a refusal', () => (status = 500), { stale: 'down' }],
])('%s', async (_, arrange, expected) => {
  arrange()
  await load()
  expect(v4).toMatchObject(expected)
})

test('a response for the previous person is dropped', async () => {
  void loadV4()
  resetStores()
  // An administrator has no dashboard, so the second load sends nothing. The one request expected
  // is that of the previous person, and any data in `v4` could only come from its response.
  store.auth = { ...store.auth, me: { person_no: 'P2', roles: [{ role: 'platform_admin' }] } }
  await load()
  expect(v4).toMatchObject({ blocks: {}, companies: [], asOf: null, loading: false })
  expect(requests).toHaveLength(1)
})

test.each([
  ['first', errorResponse(500), okResponse({ blocks: {} }), 'down'],
  ['second', okResponse({ blocks: {} }), errorResponse(500), 'error'],
])(
  'the error of a failing %s request stays while the dashboard reloads',
  async (_, first, second, stale) => {
    // Just the second request has a `block` parameter, which tells the two apart.
    const api = ({ params }: ApiRequest) => Promise.resolve(params?.block ? second : first)
    vi.stubGlobal('mv', { api })
    await load()
    // Watching starts after the first failed load. If the reload cleared `stale` at its start,
    // that change would be recorded here; the list must stay empty.
    const seen: unknown[] = []
    const stop = watch(
      () => v4.stale,
      (now) => seen.push(now),
    )
    await load()
    stop()
    expect([seen, v4.stale]).toEqual([[], stale])
  },
)
