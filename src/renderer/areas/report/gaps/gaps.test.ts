/*
 * Tests the reading of data gaps in two steps. The first tests pass handmade dashboard blocks
 * through `readDataGaps` and check rows, counts and warnings. The later ones run the whole
 * `createGaps` model with fake requests, to check what each role asks for and that one failed load
 * does not block the others.
 */
import { describe, expect, test } from 'vitest'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { createTestDeps, personOf } from '../../../base/model_kit/testing'
import type { Params } from '../../../base/requests/api'
import { countGaps, dataWarning, readDataGaps } from './gaps'
import { createGaps } from './gaps_model'

/**
 * The name is empty, so that the rows have to fall back on the short name for the company id, such
 * as 素岩 for `suyan`.
 */
const gap = (company: string, until: string, ...sources: string[]) => ({
  company,
  name: '',
  until,
  sources,
})
const range = (...missing: unknown[]) => ({ state: 'ok', data: { coverage: { missing } } })
/**
 * `data_as_of` serves as the stop date of lights that have none of their own.
 */
const fresh = (...lights: unknown[]) => ({
  state: 'ok',
  data: { run: { data_as_of: '2026-02-28' }, lights },
})
/**
 * Fails the test at once on null, so the tests can use the result without checking it. Unless a
 * test gives its own, the freshness block is readable and has no lights.
 */
const read = (kpi_range: unknown, freshness: unknown = fresh()) =>
  readDataGaps({ blocks: { kpi_range, freshness } }, { today: '2026-03-02', isHq: true }) ??
  expect.fail('the dashboard response could not be parsed')

describe('gaps read from the dashboard', () => {
  test('each gap has the number of days without data and says where to fill in the data', () => {
    // Counted up to 2 March, 28 February gives 2 days and the future 5 March gives 0, not a
    // negative number. `2026-02` is not a full date, so its days are unknown.
    const { gaps } = read(
      range(
        gap('suyan', '2026-02-28', '库存', '1688 流水'),
        gap('suyan', '2026-03-05', '推广'),
        gap('motang', '2026-02'),
      ),
    )
    expect(gaps.rows?.map(({ company, days, where }) => [company, days, where])).toEqual([
      ['素岩', 2, '数据提报 · 订单上传'],
      ['素岩', 0, '素岩负责人补录（ERP / 采集）'],
      ['墨棠', null, '墨棠负责人补录（ERP / 采集）'],
    ])
    // The two 素岩 rows count as one company. The places are 2 + 1 + 1, because a gap without named
    // sources still counts as one.
    expect(countGaps(gaps.rows ?? [])).toEqual({ companies: 2, places: 4 })
  })

  test('sources with a green light are not listed as stopped', () => {
    const { lights } = read(
      range(),
      fresh({ shop_code: 'a', color: 'green' }, { shop_code: 'b', color: 'red', group: 'promo' }),
    )
    expect(lights.rows).toMatchObject([{ shopCode: 'b', source: 'promo', stopDate: '2026-02-28' }])
  })

  test.each<[string, unknown, string]>([
    ['a missing block', undefined, '服务没有返回这一块的数据'],
    ['a block without data', { state: 'ok' }, '数据没取到'],
    ['a malformed list', { state: 'ok', data: { coverage: {} } }, '数据没取到'],
    ['a block that the account may not see', { state: 'forbidden' }, '这个账号看不到这一块数据'],
    [
      "a block with the service's own message",
      { state: 'unavailable', message: '正在重算' },
      '正在重算',
    ],
  ])('%s gives a reason, not an empty list of gaps', (_, block, why) => {
    // Only the gaps block is broken here, so the warning names it alone. A message from the
    // service takes precedence over the built-in reasons.
    const response = read(block)
    expect([response.gaps.rows, response.gaps.message]).toEqual([null, why])
    expect(dataWarning(response)).toBe(`缺口数据没取到：${why}`)
  })

  test('outdated data are shown with a warning', () => {
    const response = read({
      ...range(gap('suyan', '2026-02-28')),
      state: 'stale',
      message: '昨天的',
    })
    expect([response.gaps.rows?.length, dataWarning(response)]).toEqual([
      1,
      '缺口数据是缓存：昨天的',
    ])
  })
})

test.each([
  ['hq', {}, 'all'],
  ['branch_boss', { company: 'suyan' }, 'mine'],
  ['service', { company: 'suyan' }, 'mine'],
])(
  'head office loads the gaps and tasks of all companies, other roles only their own (role %s)',
  async (role, about, scope) => {
    // Both loads get a 500, since only the recorded parameters matter. Head office must send no
    // `company` at all.
    const requests: Params[] = []
    const record = (params: Params) => {
      requests.push(params)
      return Promise.resolve(errorResponse(500))
    }
    const { deps } = createTestDeps(personOf(role))
    const { data, done } = createGaps({ ...deps, dashboard: record, todos: { list: record } })
    await data.load()
    await done.load()
    expect(requests).toEqual([
      { period: '7d', block: 'kpi_range,freshness', ...about },
      { scope, module: '缺数提醒', status: 'done', limit: 1 },
    ])
  },
)

test('the gaps can be read and exported even if the number of finished tasks fails to load', async () => {
  const { deps, recorded, saved } = createTestDeps(personOf('hq'))
  const blocks = { kpi_range: range(gap('suyan', '2026-02-28', '库存')), freshness: fresh() }
  const model = createGaps({
    ...deps,
    dashboard: () => Promise.resolve(okResponse({ blocks })),
    todos: {
      // Only the query for finished tasks gets a response without a total. The query for the task
      // list gets a valid empty page.
      list: (params) =>
        Promise.resolve(okResponse(params?.status === 'done' ? {} : { items: [], total: 0 })),
    },
  })
  expect(model.problem + model.warning).toBe('')
  await Promise.all([model.data.load(), model.tasks.load(), model.done.load()])
  expect([model.problem, model.warning]).toEqual(['已补齐：接口没给总数', ''])
  expect(model.conclusion).toContain('一共 1 家、1 处数据缺口；补录任务 0 个')
  model.exportGaps()
  expect([saved.length, recorded]).toEqual([1, ['success: 已导出 1 家缺口（1 处）']])
})
