/*
 * Combines three independent loads into the state of one screen: the dashboard's gaps and lights,
 * the tasks for filling them in, and the number of finished tasks. The account's role, read once
 * at creation, sets the scope of all three. Rows, counts and texts are computed from the load
 * states, so they follow each reload, and a failed load affects only the texts and rows that
 * depend on it.
 */
import { computed, reactive, shallowReactive } from 'vue'
import { companyShortName, fenxiCompanyOf } from '../../../../core/companies'
import { shanghaiDate } from '../../../../core/tools/days'
import { countOrNull, obj } from '../../../../core/tools/readers'
import { text } from '../../../../core/tools/shapes'
import type { ApiResult } from '../../../../shared/records'
import { createLoad } from '../../../base/model_kit/load'
import { readResponse } from '../../../base/model_kit/load_result'
import { saveRows } from '../../../base/model_kit/save_rows'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import type { Params } from '../../../base/requests/api'
import {
  joinFailures,
  reportFailureText,
  withMalformedText,
} from '../../../base/requests/status_text'
import { companyIdOf } from '../../../base/roles'
import { holdsRole } from '../../manage/shared/account_roles'
import { allTaskPages } from '../../tasks/shared/task_pages'
import type { TodoApi } from '../../tasks/shared/todo_api'
import { countGaps, dataWarning, readDataGaps } from './gaps'

export type Block = 'gap' | 'light' | 'task'

export interface GapsDeps extends Pick<ScreenDeps, 'person' | 'now' | 'toast' | 'saveCsv'> {
  readonly dashboard: (params: Params) => Promise<ApiResult>
  readonly todos: Pick<TodoApi, 'list'>
}

const MODULE = '缺数提醒'

/** The 缺数提醒 screen: which business data are missing, and the tasks for filling them in. */
export function createGaps(deps: GapsDeps) {
  const { dashboard, todos, person, now } = deps
  const me = person()
  /** Checks the account's own role, not the role that it is viewing the client as. */
  const isHq = holdsRole(me, 'hq')
  // Null stands for all companies: the dashboard request then has no `company`, and the identity
  // line says 全集团.
  const companyId = isHq ? null : companyIdOf(me)
  const role = isHq ? '总部' : holdsRole(me, 'branch_boss') ? '分公司老板' : '运营'
  const place = companyId === null ? '全集团' : companyShortName(companyId, companyId)
  const state = shallowReactive({ block: 'gap' as Block, today: shanghaiDate(0, now()) })

  const data = createLoad({
    async ask() {
      // Takes the date again for each load, so that the days without data are still right if the
      // screen stays open past midnight.
      state.today = shanghaiDate(0, now())
      const response = await dashboard({
        period: '7d',
        block: 'kpi_range,freshness',
        ...(companyId !== null && { company: fenxiCompanyOf(companyId) }),
      })
      const reader = { today: state.today, isHq }
      return readResponse(response, (body) => readDataGaps(body, reader), reportFailureText)
    },
  })
  // Shared by both task requests, so that open and finished tasks cover the same companies.
  const query = { scope: isHq ? 'all' : 'mine', module: MODULE }
  const tasks = createLoad({
    ask: (_, reading) => allTaskPages(todos, query, reading, reportFailureText),
  })
  // Only the total is used, so one item per page is enough. A response without a usable total is
  // reported as malformed, not counted as 0.
  const done = createLoad({
    ask: async () =>
      readResponse(
        await todos.list({ ...query, status: 'done', limit: 1 }),
        (body) => countOrNull(obj(body)?.total),
        withMalformedText(reportFailureText, '接口没给总数'),
      ),
  })

  // Empty also while loading or after a failure, so an empty list does not prove that there are no
  // gaps. `conclusion` therefore checks the load and the warning first.
  const gapRows = computed(() => data.state.data?.gaps.rows ?? [])
  const lightRows = computed(() => data.state.data?.lights.rows ?? [])
  // Tasks of another module are kept too if their title mentions 缺数.
  const taskRows = computed(() =>
    (tasks.state.data?.items ?? []).filter(
      ({ module, title }) => text(module) === MODULE || title.includes('缺数'),
    ),
  )
  const gapCount = computed(() => countGaps(gapRows.value))
  const late = computed(() => taskRows.value.filter(({ overdue }) => overdue).length)

  /** The reasons why data failed to load, except for the open table: it shows its own reason. */
  const problem = computed(() => {
    // The gap and light tables both come from `data`, so its failure is reported here only while
    // the tasks are shown. The finished tasks have no table, so their failure is always included.
    const isTasks = state.block === 'task'
    return joinFailures({
      数据状态: isTasks ? data.state.text : '',
      补录任务: isTasks ? '' : tasks.state.text,
      已补齐: done.state.text,
    })
  })

  const taskText = computed(() => {
    if (tasks.state.data === null)
      return tasks.state.kind === 'failed' ? '补录任务没取到' : '正在取补录任务'
    return `补录任务 ${taskRows.value.length} 个，其中逾期 ${late.value} 个`
  })
  const warning = computed(() => (data.state.data ? dataWarning(data.state.data) : ''))
  // The order of the checks matters. With a warning and no gap rows, the text stays empty, because
  // neither "no gaps" nor a count could be claimed; known gaps are still counted when the data are
  // outdated. The stopped lights are mentioned only if there are no gaps.
  const conclusion = computed(() => {
    if (data.state.kind === 'loading') return '正在取缺数与补录任务'
    if (data.state.data === null) return '数据没取到，暂时不能判断有没有缺口。'
    if (warning.value && gapRows.value.length === 0) return ''
    const { companies, places } = gapCount.value
    if (companies > 0)
      return `一共 ${companies} 家、${places} 处数据缺口；${taskText.value}。补完下一批自动关，不用手点。`
    return lightRows.value.length > 0
      ? `停更的 ${lightRows.value.length} 项还没有分到具体缺口和负责人，所以缺口清单暂时列不出来；「停更明细」里有这些项。`
      : '现在没有数据缺口；有新缺口会出现在这里。'
  })

  // `reactive` unwraps the computed refs, so users of the model read `model.problem` without
  // `.value`.
  return reactive({
    isHq,
    companyId,
    identity: `身份：${role} · 可见范围：${place}`,
    state,
    data,
    tasks,
    done,
    gapRows,
    lightRows,
    taskRows,
    gapCount,
    late,
    problem,
    warning,
    conclusion,
    retry() {
      // Repeats just the loads that have a failure text; the others keep their data without a new
      // request.
      for (const load of [data, tasks, done]) if (load.state.text) void load.load()
    },
    exportGaps() {
      const gaps = data.state.data?.gaps
      // Takes the first reason that applies: the load's failure, then the gaps block's own
      // message, then that loading has not finished. With readable rows it is empty, and so is
      // `failureText`, even if the lights or the tasks failed.
      const why = data.state.text || (gaps?.rows ? '' : (gaps?.message ?? '还在取，请稍候'))
      const { companies, places } = gapCount.value
      saveRows(deps, {
        name: `缺数补录_${shanghaiDate(0, now())}`,
        rows: gapRows.value,
        columns: [
          ['公司', ({ company }) => company],
          ['数据来源', ({ sources }) => sources.join('、') || '缺数'],
          ['停在哪天', ({ stopDate }) => stopDate || '—'],
          ['已停几天', ({ days }) => (days === null ? '—' : `${days} 天`)],
          ['去哪补', ({ where }) => where],
        ],
        failureText: why && `缺口数据没取到，暂时不能导出：${why}`,
        emptyText: '现在没有可导出的缺口',
        done: () => `已导出 ${companies} 家缺口（${places} 处）`,
      })
    },
  })
}
export type Gaps = ReturnType<typeof createGaps>
