/** The data of the team execution screen: overdue tasks, workload, scorecard and daily figures. */
import { computed, reactive, shallowReactive, watch } from 'vue'
import { shanghaiDate } from '../../../../core/tools/days'
import { validEntries, obj } from '../../../../core/tools/readers'
import { createLoad } from '../../../base/model_kit/load'
import { readResponse } from '../../../base/model_kit/load_result'
import { saveRows } from '../../../base/model_kit/save_rows'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import type { Failure } from '../../../base/requests/status_text'
import { samePerson } from '../../../base/same_person'
import type { Question } from '../../../kit/dialogs/confirm'
import type { DubanApi } from '../shared/duban_api'
import { boardItemOf, parseBoard, shopTextOf } from '../supervision/board'
import type { BoardItem, DubanBoard, PersonRow } from '../supervision/board'
import { createNudging, nudgeQuestion } from '../supervision/nudging'
import { companyLabel, createTeamScope } from '../supervision/team_scope'
import { countGroupsOf, countText, failureTextOf, whyFailed } from '../supervision/team_texts'
import { alertsOf, listNameOf, stopOf } from './alerts'
import { DAILY_COLUMNS, personDailyOf, SCORE_COLUMNS, scorecardOf } from './scorecard'
import type { PersonDailyRow, ScorecardRow } from './scorecard'
import { stageModelOf } from './stages'
import type { StageModel } from './stages'

export const PERIODS = [3, 7, 15, 30] as const
/**
 * The union 3 | 7 | 15 | 30, derived from the array so that the choices and the type can't drift
 * apart.
 */
export type PeriodDays = (typeof PERIODS)[number]

/**
 * Stands for no filter in `state.list`, where the other values are list names as `listNameOf`
 * returns them.
 */
export const ALL_LISTS = 'all'
/** How many tasks the panel 逾期与卡住 shows. */
export const MOST_SHOWN = 5

interface BoardResponse {
  readonly board: DubanBoard
  readonly stages: StageModel
}
/**
 * Reads both parts from one response, so they describe the same moment. If the board can't be
 * parsed, the result is null and the stages aren't read at all.
 */
function boardResponseOf(data: unknown): BoardResponse | null {
  const board = parseBoard(data)
  return board && { board, stages: stageModelOf(data) }
}

/** Figures with the period that they cover. */
export interface Figures<Row> {
  readonly rows: readonly Row[]
  /**
   * Both dates are days in Shanghai, exactly as they were sent with the request.
   */
  readonly from: string
  readonly to: string
}

const analyticsText = whyFailed('数据服务暂时不可用', { 403: '只有公司负责人和总部能看' })
/**
 * A 400 without a message from the service is put down to the chosen dates. A 400 with a message,
 * and other statuses, go through `analyticsText`, so a 502 reads 数据服务暂时不可用.
 */
const analyticsFailure = (failure: Failure) =>
  failure.status === 400 && !failure.error?.trim() ? '所选日期不合法' : analyticsText(failure)

const companyOf = ({ companyName, companyId }: BoardItem | PersonRow) =>
  companyName || companyLabel(companyId)
/**
 * The rate is already a percentage: 79.99 becomes 79.99%, while the ratios of the scorecard are
 * fractions. A rate of 0 is a real value and shows as 0%; only null means that there is none.
 */
export const rateText = ({ rate }: PersonRow) => (rate === null ? '暂时没有' : `${rate}%`)
/**
 * The flag decides, not the number of days: an overdue task with 0 days still reads 逾期 0 天.
 */
export const lateText = ({ overdue, overdueDays }: BoardItem) =>
  overdue ? `逾期 ${overdueDays} 天` : '未逾期'

export interface ExecutionDeps extends ScreenDeps {
  readonly duban: DubanApi
  readonly confirm: (question: Question) => Promise<boolean>
  /** Called when other lists have to reload. */
  readonly changed: () => void
}

/**
 * The board feeds a chain of computed values, from `alerts` to `shown` to `nudgeable`, so choosing
 * a list filters again without a request. The scorecard and the daily figures are separate loads
 * that also depend on the chosen period.
 */
export function createExecution(deps: ExecutionDeps) {
  const { duban, now, toast, who, changed, confirm } = deps
  const scope = createTeamScope(deps)
  const state = shallowReactive({
    list: ALL_LISTS,
    days: 7 as PeriodDays,
    /** The result of the last nudge. */
    notice: '',
  })
  // A list of one company may not exist in the next, and keeping it could leave the panel empty.
  // The synchronous flush resets it within the change of company itself, before later code can
  // read `shown` with the old list.
  watch(
    () => scope.company,
    () => (state.list = ALL_LISTS),
    { flush: 'sync' },
  )

  const loaded = createLoad({
    scope: () => ({ company: scope.company, source: scope.source }),
    ask: async ({ company, source }) =>
      readResponse(await duban.board(company, source), boardResponseOf, failureTextOf),
  })
  // Null as long as no board is loaded; `alertsOf` and `stopOf` accept that and treat it as a
  // board without tasks.
  const board = computed(() => loaded.state.data?.board ?? null)

  // Shared by the scorecard and the daily figures, which differ only in the method called on
  // `duban` and in how rows are read.
  const figuresOf = <Row>(
    request: 'scorecard' | 'personDaily',
    read: (response: unknown) => readonly Row[],
  ) =>
    createLoad({
      scope: () => ({ company: scope.company, days: state.days }),
      async ask({ company, days }) {
        // The period ends today and counts today: 7 days on 2026-03-02 run from 2026-02-24. The
        // clock is read at each request, so a reload after midnight in Shanghai moves both dates.
        const [from, to] = [shanghaiDate(1 - days, now()), shanghaiDate(0, now())]
        const response = await duban[request](company, from, to)
        // Keeps the requested dates beside the rows. After a failed reload or a change of
        // `state.days`, an export is thus still named after the period its rows cover.
        const withDays = (data: unknown): Figures<Row> => ({ rows: read(data), from, to })
        return readResponse(response, withDays, analyticsFailure)
      },
    })
  const scorecard = figuresOf<ScorecardRow>('scorecard', scorecardOf)
  const daily = figuresOf<PersonDailyRow>('personDaily', personDailyOf)

  const alerts = computed(() => alertsOf(board.value))
  // Not cut to `MOST_SHOWN`: the export and `nudgeAll` work on the whole selected list, not just
  // on the rows that fit into the panel.
  const shown = computed(() =>
    alerts.value.filter((item) => state.list === ALL_LISTS || listNameOf(item) === state.list),
  )

  // Passed as a function, so that the scope is asked at the time of a nudge and not once at
  // creation.
  const nudging = createNudging({ ...deps, readOnly: () => scope.readOnly })
  async function nudge(ids: readonly number[]) {
    const message = await nudging.nudge(ids)
    // Without a message the previous notice stays and the other lists aren't told to reload.
    if (message === null) return
    state.notice = message
    changed()
  }

  async function nudgeAll() {
    // Fixed before the question is asked, so the number in the question matches the tasks nudged,
    // even if the board or the list changes while the dialog is open.
    const ids = nudgeable.value
    await confirm({ ...nudgeQuestion(ids.length), run: () => nudge(ids).then(() => null) })
  }

  // Asks the service for the person's own tasks instead of filtering the board, so the selected
  // list has no influence. No question is asked before the nudge.
  async function nudgePerson({ id }: PersonRow) {
    if (scope.readOnly) return toast.error('只读视角，不能催办')
    // Remembers who is signed in before the wait. If that has changed when the response arrives,
    // it is dropped without a nudge or an error message.
    const isSame = samePerson(who)
    const response = await duban.person(id, scope.company, scope.source)
    if (!isSame()) return
    if (!response.ok) return toast.error(failureTextOf(response))
    const items = validEntries(obj(response.data)?.items, boardItemOf)
    await nudge(items.filter(({ can }) => can.nudge).map((item) => item.id))
  }

  // The date of the board and not of the clock, so a file exported from a board loaded yesterday
  // carries yesterday's date.
  const dayOfBoard = () => board.value?.today || '暂时没有'
  /** Ids without duplicates: a task can be listed both as overdue and as stuck. */
  const nudgeable = computed(() => [
    ...new Set(shown.value.filter(({ can }) => can.nudge).map(({ id }) => id)),
  ])

  // `reactive` unwraps the computed values: users of the model read `model.shown`, while the
  // functions in here need `shown.value`.
  return reactive({
    scope,
    state,
    loaded,
    scorecard,
    daily,
    nudging: nudging.state,
    board,
    counts: computed(() => board.value?.counts ?? null),
    people: computed(() => board.value?.people ?? []),
    alerts,
    groups: computed(() => countGroupsOf(alerts.value.map(listNameOf))),
    shown,
    nudgeable,
    nudge,
    nudgeAll,
    nudgePerson,

    // Covers everybody on the board, whichever list is selected. The last column searches all
    // groups of the board, so a task that is only waiting for acceptance can also supply the
    // stage.
    exportPeople: () =>
      saveRows<PersonRow>(deps, {
        name: `团队执行_按人_${dayOfBoard()}`,
        rows: board.value?.people ?? [],
        columns: [
          ['负责人', ({ name }) => name],
          ['公司', companyOf],
          ['在办', ({ doing }) => countText(doing)],
          ['逾期', ({ overdue }) => countText(overdue)],
          ['待验收', ({ check }) => countText(check)],
          ['本周已闭环', ({ weekClosed }) => countText(weekClosed)],
          ['直接关闭', ({ directClosed }) => directClosed ?? 0],
          ['闭环率', rateText],
          ['卡在哪一环', (person) => stopOf(board.value, person)],
        ],
        emptyText: '现在没有可导出的按人记录',
        done: (count) => `已导出按人表 ${count} 行`,
      }),

    // Follows the selected list. A task that is both overdue and stuck fills two rows, as it does
    // in `alerts`.
    exportAlerts: () =>
      saveRows<BoardItem>(deps, {
        name: `工作闭环_逾期与卡住_${dayOfBoard()}`,
        rows: shown.value,
        columns: [
          ['任务', ({ title }) => title],
          ['公司', companyOf],
          ['店铺', shopTextOf],
          ['负责人', ({ owner }) => owner?.name ?? '未分配'],
          ['当前环节', ({ stageLabel }) => stageLabel || '环节暂时没有'],
          ['逾期', lateText],
          [
            '处理说明',
            ({ blockReason, submitNote }) => blockReason ?? submitNote ?? '未提供原因说明',
          ],
        ],
        emptyText: '现在没有可导出的逾期或卡住',
        done: (count) => `已导出 ${count} 行`,
      }),

    // The caller picks the rows and the label for the file name; the dates come from the loaded
    // figures.
    exportScores: (rows: readonly ScorecardRow[], label: string) =>
      saveRows(deps, {
        name: `团队执行_工作成绩单_${label}_${daysOf(scorecard.state.data)}`,
        rows,
        columns: SCORE_COLUMNS.map(({ title, text }) => [title, text]),
        emptyText: '现在没有可导出的成绩单',
        done: (count) => `已导出成绩单 ${count} 行`,
      }),

    exportDaily: () =>
      saveRows(deps, {
        name: `团队执行_每人每天_${daysOf(daily.state.data)}`,
        rows: daily.state.data?.rows ?? [],
        columns: DAILY_COLUMNS.map(({ title, text }) => [title, text]),
        emptyText: '现在没有可导出的每人每天记录',
        done: (count) => `已导出每人每天 ${count} 行`,
      }),
  })
}
export type Execution = ReturnType<typeof createExecution>

/**
 * Needs only the dates, so it accepts the figures of both loads. It is declared below its users,
 * which works because they call it during an export, long after the module has been evaluated.
 */
const daysOf = (figures: Pick<Figures<never>, 'from' | 'to'> | null) =>
  figures ? `${figures.from}_${figures.to}` : ''
