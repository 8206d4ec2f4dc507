/** People's results in a period, in total, as a ranking and by week. */
import { computed, reactive, shallowReactive, watch } from 'vue'
import { fmtNum, fmtPct } from '../../../../core/tools/numbers'
import { createLoad } from '../../../base/model_kit/load'
import type { LoadContext } from '../../../base/model_kit/load'
import { failed, readResponse } from '../../../base/model_kit/load_result'
import type { LoadResult } from '../../../base/model_kit/load_result'
import { saveRows } from '../../../base/model_kit/save_rows'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { periodLabelOf } from '../../../base/top_bar_state/periods'
import { manageRange, NO_RANGE } from '../records/manage_range'
import { createPeopleLoads } from '../records/people_loads'
import type { PeopleLoadsDeps } from '../records/people_loads'
import { failureText, NOT_GIVEN } from '../shared/manage_texts'
import { companyText, roleText } from '../shared/people'
import { ranked } from './ranking'
import type { RankOrder } from './ranking'
import { inCompany, readRanking, readWeeks } from './team_loads'
import { memberTasksOf, scopeFor, scopesOf, totalsOf } from './team_records'
import type { TeamQuery, TeamStatsApi } from './team_stats_api'

export type TeamStatsDeps = PeopleLoadsDeps &
  Pick<ScreenDeps, 'toast' | 'saveCsv'> & { readonly stats: TeamStatsApi }

/** Creates a load that stays empty, without an error, while its scope is null. */
const loadOf = <Scope, T>(
  scope: () => Scope | null,
  ask: (current: Scope, reading: LoadContext) => Promise<LoadResult<T>>,
) =>
  createLoad<T, Scope | null>({
    scope,
    // The empty text matters: `problem` shows the text of the totals, so a load that merely has
    // nothing to ask for yet adds no message.
    ask: async (current, reading) => (current === null ? failed('', 200) : ask(current, reading)),
  })

/**
 * Each step depends on the one before: the scopes give the permitted scope and the service's date,
 * these give the query, and the query drives totals, ranking and weeks. The tasks also need an
 * opened row. Until the scopes have arrived the query is null and the dependent loads stay empty.
 */
export function createTeamStats(deps: TeamStatsDeps) {
  const { stats, person, view } = deps
  const { people, companies, scopeText } = createPeopleLoads(deps)
  const state = shallowReactive({
    order: 'completed' as RankOrder,
    openId: null as number | null,
  })

  const scopes = createLoad({
    ask: async () => readResponse(await stats.scopes(), scopesOf, failureText),
  })
  // Null while the scopes are missing or if none of them covers the selected company. `problem`
  // compares with null to tell the user about the missing permission.
  const scope = computed(() =>
    scopeFor(scopes.state.data?.scopes ?? [], {
      id: view.company,
      label: scopeText(),
      isOwn: view.company === person()?.company_id,
    }),
  )
  // Counts from the service's date, not from the clock of the device.
  const range = computed(() => manageRange(scopes.state.data?.today ?? '', view.period))
  const query = computed((): TeamQuery | null =>
    scope.value && range.value
      ? { scope: scope.value.key, period: 'custom', start: range.value.from, end: range.value.to }
      : null,
  )

  const totals = loadOf(
    () => query.value,
    async (teamQuery) => readResponse(await stats.overview(teamQuery), totalsOf, failureText),
  )

  // The query carries only the key of the scope, so the scope itself is passed as well.
  // `isCurrent` lets the reading find out whether its query has been replaced in the meantime.
  const ranking = loadOf(
    () => query.value,
    (teamQuery, { isCurrent }) => readRanking(stats, teamQuery, scope.value, isCurrent),
  )
  const weeks = loadOf(
    () => query.value,
    (teamQuery) => readWeeks(stats, teamQuery),
  )

  const personOf = (id: number) => people.state.data?.find((each) => each.id === id)
  // Roles and company names are joined here and not while loading, so names that arrive after the
  // ranking still appear without another request for it.
  const rows = computed(() =>
    (ranking.state.data ?? []).map((row) => {
      // A row with an empty company id takes the company from the person's record. Other rows use
      // the name in the ranking, or else the label of the scope, which is a placeholder until the
      // company names are loaded.
      const known = personOf(row.id)
      return {
        ...row,
        role: known ? roleText(known) : '角色暂未提供',
        companyName: companyText(
          row.company.id === ''
            ? (known?.companyName ?? null)
            : (row.company.name ?? scope.value?.label ?? null),
        ),
      }
    }),
  )
  // Closes the drawer when the company or period changes, even if the person is still listed.
  watch(ranking.scope, () => void (state.openId = null), { flush: 'sync' })
  // Looked up again whenever the rows change, so an id that isn't in the ranking shows no person
  // and requests no tasks.
  const opened = computed(() => rows.value.find(({ id }) => id === state.openId) ?? null)
  const tasks = loadOf(
    () =>
      opened.value &&
      query.value && { id: opened.value.id, ...inCompany(query.value, opened.value.company) },
    async ({ id, ...teamQuery }) =>
      readResponse(await stats.tasks(id, teamQuery), memberTasksOf, failureText),
  )

  const loads = [scopes, people, companies, totals, ranking, weeks, tasks]
  // Leaves out weeks, people, companies and tasks, so that a slow one of these doesn't block the
  // export.
  const isBusy = computed(() => [scopes, totals, ranking].some((load) => load.state.busy))
  /** Why all statistics or the totals are missing or outdated. The panels report the rest. */
  const problem = computed(() => {
    // The order follows the dependencies, so the first cause is reported, not its effects. While
    // the scopes are still loading the text is empty, and returning it here avoids a false message
    // about permissions.
    if (scopes.state.text || scopes.state.data === null) return scopes.state.text
    if (scope.value === null) return '当前身份没有权限查看所选公司的团队统计'
    if (range.value === null) return NO_RANGE
    return totals.state.text && `团队合计：${totals.state.text}`
  })

  return reactive({
    state,
    loads,
    scopes,
    totals,
    ranking,
    weeks,
    tasks,
    isBusy,
    problem,
    /** The days and scope that are shown. */
    intro: computed(() =>
      [
        range.value
          ? `${range.value.from} 至 ${range.value.to}`
          : isBusy.value && '统计日期正在读取',
        scope.value ? scope.value.label : isBusy.value && '范围正在读取',
        `${periodLabelOf(view.period)}（跟随顶栏）`,
      ]
        .filter(Boolean)
        .join(' · '),
    ),
    today: computed(() => scopes.state.data?.today ?? ''),
    period: computed(() => periodLabelOf(view.period)),
    rows: computed(() => ranked(rows.value, state.order)),
    opened,
    open: (id: number) => void (state.openId = id),
    close: () => void (state.openId = null),
    sortBy: (order: RankOrder) => void (state.order = order),
    // Starts all loads at once; none waits for the scopes.
    refresh: () => Promise.all(loads.map(({ load }) => load())),

    exportDisabledReason: computed(() => {
      // Being busy is checked first, because `canExport` is also missing while the scopes load and
      // would look like a refusal.
      const { kind, data } = ranking.state
      if (isBusy.value) return '正在读取人员统计，请稍候'
      if (!scopes.state.data?.canExport) return '没有权限导出'
      // A partial ranking is refused too, as is a single person without a count. A count of 0 is
      // fine.
      if (kind !== 'ready' || data.some(({ completed }) => completed === null))
        return '尚未取得完整的人员统计，暂不能导出排行'
      return data.length === 0 ? '当前范围没有可导出的成员统计' : null
    }),
    /** Exports the people company by company, in the service's order. */
    exportRanking() {
      // `rows` is the unsorted list here, not the sorted property of the same name. A null, such
      // as a rank from too small a sample or the whole last column, is written as `NOT_GIVEN`.
      saveRows(deps, {
        name: `团队排行_${range.value?.from}_${range.value?.to}`,
        rows: rows.value,
        columns: [
          ['公司内名次', ({ sampleEnough, rank }) => (sampleEnough ? rank : null)],
          ['负责人', ({ name }) => name],
          ['公司', ({ companyName }) => companyName],
          ['办件量', ({ completed }) => fmtNum(completed)],
          ['及时率', ({ onTime }) => fmtPct(onTime)],
          ['反馈填写率', ({ feedback }) => fmtPct(feedback)],
          ['逾期', ({ overdue }) => fmtNum(overdue)],
          ['在办', () => null],
        ],
        csv: { missing: NOT_GIVEN },
      })
    },
  })
}
export type TeamStats = ReturnType<typeof createTeamStats>
/**
 * `reactive` unwraps the computed list, so its element type can be taken directly. It includes the
 * joined role and company name.
 */
export type TeamRow = TeamStats['rows'][number]
