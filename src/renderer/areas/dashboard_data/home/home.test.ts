/*
 * Feeds raw service values to the parsers of the home page and fixes what becomes of malformed
 * ones: a bad entry is dropped, a bad field gets a default, and a response without its essential
 * parts gives null. Where `toMatchObject` is used, fields that aren't named go unchecked;
 * `toEqual` compares the whole result.
 */
import { expect, test } from 'vitest'
import { parseDigest } from './digest'
import { parseCompanies } from './home_companies'
import { parseTaskList } from './home_tasks'
import { parseHomeToday } from './home_today'
import { parseHomeV4 } from './home_v4'
import { parseLights } from './lights'
import { parseSection } from './section'
import { parseShops } from './shop_stats'
import { parseMetrics } from './short_lists'
import { parseTodayTodo } from './today_todo'
import { parseTrend } from './trend'

/**
 * The message expected when a section is malformed and brings no message of its own.
 */
const BAD_DATA = '这部分数据格式不对，稍后重试'

const copies = <T>(count: number, make: (at: number) => T) =>
  Array.from({ length: count }, (_, at) => make(at))

// The state 'constructor' is a name that plain objects inherit, so it would pass a careless lookup
// in a table of states.
test.each<[string, unknown, object]>([
  ['a section that is no object is unavailable', [], { state: 'unavailable', message: BAD_DATA }],
  [
    'a section in an unknown state is unavailable',
    { state: 'constructor', data: 1 },
    { state: 'unavailable', message: BAD_DATA },
  ],
  ['a hidden section has no data', { state: 'hidden', data: 1 }, { state: 'hidden', data: null }],
  [
    'an empty section is ok without data',
    { state: 'ok', data: null, as_of: '2026-03-01' },
    { state: 'ok', asOf: '2026-03-01', data: null },
  ],
  [
    'a stale section without data is unavailable',
    { state: 'stale', message: '正在补数' },
    { state: 'unavailable', message: '正在补数' },
  ],
  [
    'a section with malformed data is unavailable',
    { state: 'ok', data: 'x', as_of: 'a' },
    { state: 'unavailable', message: BAD_DATA, asOf: 'a' },
  ],
  ['a stale section keeps its data', { state: 'stale', data: 1 }, { state: 'stale', data: 1 }],
])('%s', (_, raw, expected) => {
  // This reader accepts numbers only. So 'x' counts as malformed, while the null of an empty
  // section is still ok.
  expect(parseSection(raw, (data) => (typeof data === 'number' ? data : null))).toMatchObject(
    expected,
  )
})

test('the overview is rejected if a required section is missing, but not if an optional one is', () => {
  // None of these values is a valid section, yet the overview is accepted, since the required keys
  // are there. A null counts as present and makes that section unavailable, whereas undefined
  // counts as missing. The absent `shops` is optional and comes out hidden.
  const overview = { metrics: 0, todos: 0, report: 0, alerts: null }
  expect(parseHomeToday(overview)).toMatchObject({
    alerts: { state: 'unavailable', message: BAD_DATA },
    shops: { state: 'hidden', message: '' },
    companyForbidden: false,
  })
  expect(parseHomeToday({ ...overview, alerts: undefined })).toBeNull()
})

test('the response with the newer home page sections is valid if it has at least one of them', () => {
  expect(parseHomeV4({ generated_at: 'x' })).toBeNull()
  const data = { summary: ' 先发货 ', holiday_note: '周五放假' }
  expect(parseHomeV4({ v4_desk: { state: 'ok', data } })).toMatchObject({
    desk: { data: { ready: true, headline: '先发货', toAll: '', holidayNote: '周五放假' } },
    group: { state: 'unavailable', message: BAD_DATA },
  })
  // Only the second and fourth entries survive. The fourth has no id, so its key comes from its
  // place in the raw list, 3, not from its place among the rows kept. '__proto__' must not find a
  // role through inheritance.
  const feedback = [
    { body: ' ' },
    { body: '停电', id: 7, user_role: 'co_boss' },
    5,
    { body: '缺货', user_role: '__proto__' },
  ]
  // The total of 1 is raised to the two rows kept. The count '5' is a string and becomes 0, while
  // 2.9 is cut to 2.
  const sections = parseHomeV4({
    v4_feedback: { state: 'ok', data: { items: feedback, total: 1 } },
    v4_review: { state: 'ok', data: { counts: { open: '5', doing: 2.9 } } },
    v4_group: {
      state: 'ok',
      data: { note: '都好', findings: [{ text: '' }, { text: '断货', n: 1.5 }] },
    },
  })
  expect(sections).toMatchObject({
    feedback: {
      data: {
        total: 2,
        items: [
          { key: 'id7', role: '老板' },
          { key: 'row3', role: '' },
        ],
      },
    },
    review: { data: { counts: { open: 0, doing: 2 } } },
    group: { data: { headline: '都好', findings: [{ text: '断货', n: 1 }] } },
  })
})

test('malformed metric cards are dropped, and at most five are read', () => {
  const card = { key: 'a', label: '付款', value: '12', tone: 'sideways' }
  // The first card is dropped because its value is a number. Five of the six good ones remain,
  // which shows that bad cards don't use up the limit: cutting first would leave four.
  const cards = parseMetrics({ cards: [{ ...card, value: 12 }, ...copies(6, () => card)] })?.cards
  expect(cards).toHaveLength(5)
  expect(cards?.[0]).toMatchObject({ unit: '', compareText: '', tone: 'none' })
})

test('shops are sorted by amount, and those without an amount come last', () => {
  // Both the fractional number of orders and the profit are expected as null below.
  const day = (date: string, pay_amount?: number) => ({
    date,
    pay_amount,
    pay_orders: 3.5,
    profit: 9,
  })
  const shop = (shop_code: string, latest?: object) => ({ shop_code, latest })
  // Nine entries for eight dates, newest first, with 2026-03-08 sent twice: first with 0, then
  // with 99. The later entry wins, the result ends with the newest date, and seven days are kept.
  const trend = [...copies(8, (at) => day(`2026-03-0${8 - at}`, at)), day('2026-03-08', 99)]
  const stats = parseShops({
    shops: [
      shop('x'),
      shop(''),
      shop('b', day('2026-03-01', 2)),
      shop('y', day('2026-02-30', 3)),
      shop('a', day('2026-03-01', 5)),
    ],
    total: { shop_code: '', shop_name: ' ', trend },
  })
  // The shop without a code is gone. February 30 doesn't exist, so the 3 of 'y' doesn't count and
  // it stands at the end with 'x', behind 5 and 2.
  expect(stats?.shops.map(({ shopCode }) => shopCode)).toEqual(['a', 'b', 'x', 'y'])
  expect(stats?.shops[0]?.latest).toEqual({
    date: '2026-03-01',
    payAmount: 5,
    payOrders: null,
    profit: null,
  })
  expect(stats?.total).toMatchObject({ shopName: '合计' })
  expect(stats?.total?.trend.map(({ date, payAmount }) => [date, payAmount]).at(-1)).toEqual([
    '2026-03-08',
    99,
  ])
  expect(stats?.total?.trend).toHaveLength(7)
})

test('the trend has only the metrics that were sent, and the profit only if the user may see it', () => {
  // The rows arrive newest first and come out by date. An invalid value of a metric becomes null,
  // but a metric that a row lacks isn't added to it.
  const series = [
    { date: '2026-03-02', pay_orders: 'x', profit: 1 },
    { date: '2026-03-01', ad_spend: 2 },
  ]
  expect(parseTrend({ series })?.series).toEqual([
    { date: '2026-03-01', ad_spend: 2 },
    { date: '2026-03-02', pay_orders: null },
  ])
  expect(parseTrend({ series, can_see_profit: true })?.series[1]).toHaveProperty('profit', 1)
})

test('suggestions are counted by group if the service sends an invalid count', () => {
  // The blank title drops the third item, and the unknown group 'soon' falls back to 'later'.
  const items = [
    { rank: 1, title: '补货', group: 'today' },
    { rank: 2, title: '回访', group: 'soon' },
    { rank: 3, title: ' ' },
  ]
  // One invalid count, the -1, discards all three. Counting the two items left gives 1 for today
  // instead of the 4 that was sent.
  expect(parseTodayTodo({ items, group_counts: { today: 4, week: -1, later: 0 } })).toMatchObject({
    groupCounts: { today: 1, week: 0, later: 1 },
    items: [{ kind: 'other', kindText: '其他' }, { group: 'later' }],
  })
  // Valid counts are kept even though they don't match the items.
  const counts = { today: 4, week: 1, later: 0 }
  expect(parseTodayTodo({ items, group_counts: counts })?.groupCounts).toEqual(counts)
})

test.each([
  [
    'a digest written by the AI is available',
    { available: true, text_source: 'ai', summary_text: ' 先发货 ' },
    { available: true, aiText: true, text: '先发货' },
  ],
  [
    'a digest without text is unavailable',
    { available: true, text_source: 'ai', summary_text: ' ' },
    { available: false, aiText: false, text: '' },
  ],
  [
    'a digest from an unknown source is unavailable',
    { available: true, text_source: 'x', summary_text: '先发货' },
    { available: false, aiText: false, text: '' },
  ],
  ['a hidden digest is dropped', { state: 'hidden', available: true }, null],
])('%s', (_, raw, expected) => {
  // The hidden case also says `available: true`, but the state is checked first, so the result is
  // null.
  expect(parseDigest(raw)).toEqual(expected)
})

test.each([
  [
    'a company with an unknown color gets a gray light',
    { companies: [{ company_id: 'HQ', company_name: '岚禾', worst: 'blue' }] },
    { mode: 'all', companies: [{ worst: 'gray' }] },
  ],
  ['the lights of all companies are rejected without a list', { mode: 'all' }, null],
  [
    'the lights of one company show codes in place of missing names',
    { lights: [{ shop_code: 'a', group: 'orders' }] },
    {
      mode: 'company',
      run: null,
      openTotal: null,
      lights: [{ shopName: 'a', groupText: 'orders' }],
    },
  ],
  ['an empty response is rejected', {}, null],
])('%s', (_, raw, expected) => {
  // Without a `mode`, the kind of list decides: `companies` gives the mode 'all', `lights` gives
  // 'company'.
  const lights = parseLights(raw)
  if (expected === null) expect(lights).toBeNull()
  else expect(lights).toMatchObject(expected)
})

test('each company is listed once, and only with a valid id and name', () => {
  const company = (company_id: string, company_name = '素岩') => ({ company_id, company_name })
  // 'SH01' fails by its id, as its name is the one that later entries pass with; 'a' fails by its
  // name of 65 characters. 'c0' comes twice and keeps its first name, '先'. That leaves 25
  // different companies, of which 20 are listed.
  const items = [
    company('SH01'),
    company('a', 'x'.repeat(65)),
    company('c0', '先'),
    ...copies(25, (at) => company(`c${at}`)),
  ]
  const { isHq, items: companies } = parseCompanies({ state: 'ok', is_hq: true, items })
  expect([isHq, companies.length, companies[0]]).toEqual([
    true,
    20,
    { companyId: 'c0', companyName: '先' },
  ])
  // A hidden list gives away neither the companies nor the headquarters flag, even if both were
  // sent.
  expect(parseCompanies({ state: 'hidden', is_hq: true, items })).toEqual({
    state: 'hidden',
    isHq: false,
    items: [],
  })
  expect(parseCompanies([]).state).toBe('unavailable')
})

test('tasks stay as the service sent them, and the total is at least the number of rows', () => {
  // The unknown field `extra` has to come through unchanged.
  const todo = { id: 3, title: '补货', status: 'open', actions: [], extra: 1 }
  expect(
    parseTaskList({ items: [{ ...todo, title: ' ' }, ...copies(6, () => todo)], total: 2 }),
  ).toEqual({
    items: copies(5, () => todo),
    total: 5,
  })
  expect(parseTaskList({ items: 1 })).toBeNull()
})
