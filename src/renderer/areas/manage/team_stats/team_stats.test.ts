/*
 * Exercises the team statistics from the choice of a scope to the exported ranking. Tests of the
 * whole model go through `openStats`, which puts stub services behind it and refreshes twice, and
 * then change the view, sort or export and compare the rows. The stubs share the caller's data and
 * record the requested days, so the tests can also check what was asked for. The remaining tests
 * call the plain functions for scopes, ranking, weeks and tasks directly with small inputs.
 */
import { expect, test } from 'vitest'
import { createTestDeps } from '../../../base/model_kit/testing'
import { dataResponse, manageResponses, personWire } from '../records/testing'
import { ranked, reasonOf } from './ranking'
import { scopeFor, taskState } from './team_records'
import type { TeamQuery } from './team_stats_api'
import { createTeamStats } from './team_stats_model'
import { gapsOf, weekPoint, weeksWithin } from './weeks'
import type { WeekPoint } from './weeks'

const all = { key: 'all', label: '全部公司', kind: 'all' }
const own = { key: 'company:SH03', label: '素岩', kind: 'company' }
const self = { key: 'self', label: '本人', kind: 'self' }

/**
 * `more` is spread last, so it can replace `rank` and `sample_enough`. Figures that aren't given
 * here, such as the overdue count, are exported as a dash.
 */
const member = (id: number, metrics: object = {}, more: object = {}) => ({
  person: { id, name: `P${id}` },
  metrics: { completed: 3, on_time_rate: 90, ...metrics },
  sample_enough: true,
  rank: 1,
  ...more,
})

/** `members`: each company's people, or the HTTP status with which their request fails. */
async function openStats(
  members: Readonly<Record<string, readonly object[] | number>>,
  companies: readonly { id: string; name: string }[] = [],
) {
  const { deps, saved, view } = createTestDeps()
  const queries: string[] = []
  // Records the days of each totals request. The weekly figures use this request too, which is why
  // a period yields one entry for the whole and then one per week.
  const sums = ({ start, end }: TeamQuery) => {
    queries.push(`${start} ${end}`)
    return Promise.resolve(dataResponse({ metrics: { completed: 0, total: 0 } }))
  }
  const model = createTeamStats({
    ...deps,
    manage: manageResponses({
      people: [personWire({ id: 1, company_id: 'SH03', roles: [{ role: 'operator' }] })],
      companies,
    }),
    stats: {
      // The user's own company is not among these scopes, so selecting a company in the view works
      // only because `all` is.
      scopes: () =>
        Promise.resolve(
          dataResponse({ today: '2025-03-15', scopes: [all, self], can_export: true }),
        ),
      overview: sums,
      companies: () =>
        Promise.resolve(
          dataResponse({
            items: Object.keys(members).map((id) => ({ company: { id, name: id } })),
          }),
        ),
      // Companies are looked up without their prefix, so `company:A` finds `A`. The scope `all`
      // finds nothing and gets 404, which means that a ranking of all companies has to be put
      // together from one request per company.
      members({ scope }) {
        const items = members[scope.replace('company:', '')] ?? 404
        return Promise.resolve(
          typeof items === 'number' ? dataResponse(null, items) : dataResponse({ items }),
        )
      },
      tasks: () => Promise.resolve(dataResponse({ items: [] })),
    },
  })
  // The second refresh loads what depends on the scopes.
  await model.refresh()
  await model.refresh()
  return { model, queries, saved, view }
}

// Without a selected company the widest permitted scope wins: all, then the company, then the user
// alone. With a selected company, the user's own results are a fallback only if it is the user's
// own company; otherwise there is no scope.
test("the scope of the team statistics follows the selected company and the user's permissions", () => {
  const inView = (id: string, isOwn = false) => ({ id, label: 'L', isOwn })
  const keyOf = (...args: Parameters<typeof scopeFor>) => scopeFor(...args)?.key
  expect([
    keyOf([self, own, all], inView('')),
    keyOf([self, own], inView('')),
    keyOf([self], inView('')),
    keyOf([all, own], inView('SH03')),
    keyOf([self], inView('SH03', true)),
    keyOf([self, own], inView('SH01')),
  ]).toEqual(['all', 'company:SH03', 'self', 'company:SH03', 'self', undefined])
  // `all` also permits a single company that isn't listed. Its scope is then built from the
  // selected id and label.
  expect(scopeFor([all], inView('SH01'))).toEqual({
    key: 'company:SH01',
    label: 'L',
    kind: 'company',
  })
})

test('people of all companies are ranked and exported in one list, each only once', async () => {
  const { model, queries, saved } = await openStats({
    A: [member(2, { completed: 1234 }), member(1, {}, { sample_enough: false })],
    // P1 works for both companies and has a rank in each.
    B: [member(1, {}, { sample_enough: false, rank: 2 }), member(3, { on_time_rate: 101 })],
  })
  expect(model.rows.map(({ id, role, companyName }) => [id, role, companyName])).toEqual([
    [2, '角色暂未提供', 'A'],
    [1, '运营', 'A'],
    [3, '角色暂未提供', 'B'],
  ])
  // P1 and P2 tie at 90, so the lower id comes first. P3's rate of 101 is not accepted as a
  // percentage and counts as missing, which puts P3 last.
  model.sortBy('onTime')
  expect(model.rows.map(({ id }) => id)).toEqual([1, 2, 3])

  expect(model.exportDisabledReason).toBeNull()
  model.exportRanking()
  expect(saved[0]?.[0]).toBe('团队排行_2025-03-09_2025-03-15.csv')
  // The rows start at index 2. They keep the service's order although the screen was just sorted
  // by on-time rate. P1 has no rank because the sample is too small, and P2 and P3 are both first
  // because ranks count within a company.
  expect(saved[0]?.slice(2)).toEqual([
    [1, 'P2', 'A', '1,234', '90.0%', '—', '—', null],
    [null, 'P1', 'A', '3', '90.0%', '—', '—', null],
    [1, 'P3', 'B', '3', '—', '—', '—', null],
  ])
  // 2025-03-09 is a Sunday, so it belongs to the week before.
  expect(queries.slice(0, 3)).toEqual([
    '2025-03-09 2025-03-15',
    '2025-03-09 2025-03-09',
    '2025-03-10 2025-03-15',
  ])
})

test("changing the company closes a person's drawer, and company names are shown once loaded", async () => {
  // The stub keeps this very array, so a name pushed later turns up in the next refresh.
  const names: { id: string; name: string }[] = []
  const { model, view, saved } = await openStats({ SH03: [member(1)] }, names)
  model.open(1)
  // Nothing is awaited before the check, so it passes only while the drawer is closed
  // synchronously.
  view.company = 'SH03'
  expect(model.state.openId).toBeNull()
  await model.refresh()
  expect(model.rows[0]?.companyName).toBe('所选公司')
  // The company names arrive after the ranking was requested.
  names.push({ id: 'SH03', name: '素岩' })
  await model.refresh()
  model.exportRanking()
  expect([model.rows[0]?.companyName, saved[0]?.[2]]).toEqual([
    '素岩',
    expect.arrayContaining(['P1', '素岩']),
  ])
})

test("if one company's ranking fails, other companies are shown, but the export is disabled", async () => {
  const some = await openStats({ A: [member(1)], B: 403 })
  expect(some.model.ranking.state).toMatchObject({ kind: 'partial', text: '没有权限查看' })
  expect(some.model.rows).toHaveLength(1)
  expect(some.model.exportDisabledReason).toBe('尚未取得完整的人员统计，暂不能导出排行')

  // The companies report different figures for the same person.
  const doubtful = await openStats({ A: [member(1)], B: [member(1, { completed: 4 })] })
  // P1 has 3 completed tasks in A but 4 in B. Neither figure can be preferred, so the whole
  // ranking is dropped instead of showing one of them.
  expect(doubtful.model.ranking.state).toMatchObject({ data: null, text: '数据服务暂时不可用' })

  expect(reasonOf(['没有权限查看', '这项功能还没开通'])).toBe('部分统计没有权限查看')
  expect(reasonOf(['数据服务报错，请稍后刷新'])).toBe('统计暂时无法读取')
})

test('a week without tasks is a gap in the chart, and the missing figures are explained', () => {
  // 2025-11-05 is a Wednesday and 2025-11-18 a Tuesday, so the first week has five days and the
  // last one two.
  const weeks = weeksWithin({ from: '2025-11-05', to: '2025-11-18' })
  expect(weeks.map(({ from, to }) => [from, to])).toEqual([
    ['2025-11-05', '2025-11-09'],
    ['2025-11-10', '2025-11-16'],
    ['2025-11-17', '2025-11-18'],
  ])
  const metrics = { completed: 0, overdue: 0, feedback: null, onTime: null }
  // Both points have 0 completed tasks. With a total of 0 that becomes null, a gap; with a total
  // of 5 it stays a real 0.
  const [empty, full] = [0, 5].map((total) =>
    weekPoint({ from: '', to: '' }, { ...metrics, total, onTime: total ? 80 : null }),
  )
  if (!empty || !full) throw new Error('no points')
  expect([empty.completed, full.completed]).toEqual([null, 0])
  // Points together with a status other than 200 stand for older figures whose update failed, as
  // in the last case.
  const gaps = (data: WeekPoint[] | null, text = '', status = 200) => gapsOf({ data, text, status })
  expect(gaps([full])).toBe('')
  expect(gaps([empty, full])).toContain('部分周尚无统计样本')
  expect(gaps([empty])).toContain('所选周期没有任务样本')
  expect(gaps(null, '没有权限查看', 403)).toContain('原因：没有权限查看')
  expect(gaps([full], '统计暂时无法读取', 502)).toBe('按周统计没有更新：统计暂时无法读取')
})

test('only pending tasks can be overdue', () => {
  const stateOf = (status: string, planDate: string) =>
    taskState({ id: 1, title: 't', status, planDate }, '2025-03-15')
  // A task planned for today is not overdue yet, and an empty date must not count as an early one.
  // `constructor` is a name that every plain object inherits, so a careless lookup of the status
  // text would find a function instead of nothing.
  expect([
    stateOf('pending', '2025-03-14'),
    stateOf('pending', '2025-03-15'),
    stateOf('pending', ''),
    stateOf('expired', '2025-01-01'),
    stateOf('constructor', ''),
  ]).toEqual(['逾期', '待办', '待办', '已过期', '未知'])
})

test('people without an on-time rate are ranked last', () => {
  const row = (id: number, onTime: number | null) => ({
    ...{ id, name: 'P', onTime, completed: 1, overdue: 0, feedback: null, total: 1 },
    ...{ company: { id: 'A', name: 'A' }, rank: null, sampleEnough: true },
  })
  // A rate of 0 is a real result and ranks before a missing one. The two people with 95 are
  // ordered by id, not by their place in the input.
  const rows = [row(4, 0), row(3, null), row(2, 95), row(1, 95)]
  expect(ranked(rows, 'onTime').map(({ id }) => id)).toEqual([1, 2, 4, 3])
})
