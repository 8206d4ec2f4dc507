import { computed, reactive, shallowReactive } from 'vue'
import { addDays, mondayOf, shanghaiDate } from '../../../../core/tools/days'
import { createLoad } from '../../../base/model_kit/load'
import type { Load } from '../../../base/model_kit/load'
import { readResponse } from '../../../base/model_kit/load_result'
import { saveRows } from '../../../base/model_kit/save_rows'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { reportFailureText } from '../../../base/requests/status_text'
import type { FailureText } from '../../../base/requests/status_text'
import { isReadOnly } from '../../../base/roles'
import { createAnswering } from './answering'
import type { AnsweringDeps } from './answering'
import { companyRows, detailRows } from './conclusions'
import type { DataVerificationApi } from './verification_api'
import { parseVerificationMine, parseVerificationSummary } from './verification_records'
import type { VerificationItem } from './verification_records'
import { verificationAccess, verificationPeriod, verificationResult } from './verification_rules'
import { isElsewhere } from './wording'

export interface VerificationDeps
  extends Pick<ScreenDeps, 'saveCsv'>, Omit<AnsweringDeps, 'requests' | 'mine'> {
  readonly requests: DataVerificationApi
}

const NOT_YOURS = '当前账号不能做数据核验；只有总部和分公司老板可以填写。'
const mineFailureText: FailureText = (failure) =>
  [401, 403].includes(failure.status) ? NOT_YOURS : reportFailureText(failure)

const lackOf = ({ kind, text }: Load<unknown>['state']) =>
  kind === 'loading' ? '正在取核验任务，请稍候' : text

/** The 数据核验 screen: people answer weekly questions, and head office sees all results. */
export function createVerification(deps: VerificationDeps) {
  const { requests, drafts, person, now } = deps
  const access = verificationAccess(person())
  const weekBack = (back: number) => addDays(mondayOf(shanghaiDate(0, now())), -7 * back)
  const state = shallowReactive({
    /** How many weeks ago the selected week was; 0 is the current week. */
    back: 0,
    week: weekBack(0),
    /** The row key of the company in the drawer; null if the drawer is closed. */
    openKey: null as string | null,
  })

  /**
   * The selected week. Includes `back`, as the date alone can stay the same: on a Monday, 上周 is the
   * week that was loaded as 本周 on Sunday, and it has to be loaded again.
   */
  const scope = () => ({ back: state.back, week: weekBack(state.back) })
  const mine = createLoad({
    scope,
    async ask({ week }) {
      state.week = week
      const read = readResponse(await requests.mine(week), parseVerificationMine, mineFailureText)
      const answered = read.data?.items.filter(({ submitted }) => submitted) ?? []
      drafts.forget(answered.map(({ id }) => id))
      return read
    },
  })
  const summary = createLoad({
    scope,
    ask: async ({ week }) =>
      readResponse(await requests.summary(week), parseVerificationSummary, reportFailureText),
  })

  const items = computed(() => mine.state.data?.items ?? [])
  const view = computed(() => ({
    access,
    week: state.week,
    back: state.back,
    mine: mine.state.data,
    summary: summary.state.data,
  }))
  const elsewhere = computed(() => isElsewhere(view.value))
  const companies = computed(() => (summary.state.data ? companyRows(summary.state.data) : []))
  const opened = computed(() => companies.value.find(({ key }) => key === state.openKey) ?? null)

  /** The questions with the service's own figures, by id. Only head office can load them. */
  const compared = computed(
    () =>
      new Map(
        summary.state.data?.companies.flatMap((company) =>
          company.items.map((item) => [item.id, item] as const),
        ),
      ),
  )
  const resultOf = (item: VerificationItem) => {
    if (!item.submitted) return '待填写'
    const other = compared.value.get(item.id)
    return other?.submitted ? verificationResult(other) : '已填写'
  }

  const answering = createAnswering({ ...deps, mine })

  function exportSummary() {
    const name = `数据核验_${shanghaiDate(0, now())}`
    if (access === 'hq' && (summary.state.data || items.value.length === 0))
      return saveRows(deps, {
        name,
        rows: companies.value,
        columns: [
          ['公司', ({ company }) => company.companyName],
          ['填写人', ({ who }) => who],
          ['已填', ({ filled, total }) => `${filled} / ${total}`],
          ['对上', ({ ok }) => ok],
          ['对不上', ({ bad }) => bad],
          ['核对结论', ({ result }) => result],
        ],
        failureText: lackOf(summary.state),
        emptyText: '现在没有可导出的核对结论',
        done: () => '已导出核对结论',
      })
    saveRows(deps, {
      name,
      rows: items.value,
      columns: [
        ['核验题', ({ title }) => title],
        ['公司', ({ companyName }) => companyName],
        ['日期段', verificationPeriod],
        ['填写状态', ({ submitted }) => (submitted ? '已填写' : '还没填')],
      ],
      failureText: lackOf(mine.state),
      emptyText: '现在没有可导出的核验题',
      done: () => '已导出核验题',
    })
  }

  return reactive({
    access,
    state,
    mine,
    summary,
    items,
    view,
    elsewhere,
    companies,
    opened,
    compared,
    resultOf,
    answering,
    readOnly: computed(() => isReadOnly(person())),
    /**
     * Shows another week, unless the selected one is loading for the first time or answers are being
     * submitted. A reload in the background doesn't prevent it.
     */
    showWeek(back: number) {
      const isLoading = [mine, summary].some((load) => load.state.busy && load.state.data === null)
      if (!isLoading && !answering.progress.busy) Object.assign(state, { back, openKey: null })
    },
    open: (key: string | null) => void (state.openKey = key),
    exportSummary,
    exportDetail() {
      saveRows(deps, {
        name: `数据核验明细_${shanghaiDate(0, now())}`,
        rows: opened.value ? detailRows(opened.value.company) : [],
        columns: [
          ['核验项目', ({ name }) => name],
          ['填写的数', ({ entered }) => entered],
          ['系统的数', ({ system }) => system],
          ['相差', ({ difference }) => difference],
          ['说明', ({ note }) => note],
        ],
        emptyText: '现在没有可导出的明细',
        done: () => '已导出核验明细',
      })
    },
  })
}
export type Verification = ReturnType<typeof createVerification>
