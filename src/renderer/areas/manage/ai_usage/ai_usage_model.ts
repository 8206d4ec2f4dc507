/*
 * Loads AI usage for the company and period of the top bar and exports it as a table. A load
 * passes the access check, then the date range, then the request, whose response aiUsageOf parses;
 * the rows on screen and in the export are computed from the loaded state. A refusal at any of
 * these steps ends up as a text in that same state.
 */
import { computed, reactive } from 'vue'
import { companyShortName } from '../../../../core/companies'
import { shanghaiDate } from '../../../../core/tools/days'
import { DASH, fmtNum } from '../../../../core/tools/numbers'
import type { ApiResult } from '../../../../shared/records'
import { createLoad } from '../../../base/model_kit/load'
import { failed, readResponse } from '../../../base/model_kit/load_result'
import { saveRows } from '../../../base/model_kit/save_rows'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import type { Failure } from '../../../base/requests/status_text'
import { periodLabelOf } from '../../../base/top_bar_state/periods'
import { NO_RANGE, sumsQuery } from '../records/manage_range'
import type { SumsQuery } from '../records/manage_range'
import { askFor, holdsRole } from '../shared/account_roles'
import { failureOf } from '../shared/manage_texts'
import { aiUsageOf } from './ai_usage_rows'

export interface AiUsageDeps extends Pick<
  ScreenDeps,
  'person' | 'view' | 'now' | 'toast' | 'saveCsv'
> {
  readonly ask: (query: SumsQuery) => Promise<ApiResult>
}

const failureText = failureOf('AI 用量')
/**
 * An unreadable response has its own text whatever its status, so that is checked first. 400 and
 * 422 share a general text, and other failures get the one made for AI usage.
 */
function usageFailureText(failure: Failure): string {
  if (failure.unreadable) return '数据服务返回不完整，请刷新'
  return [400, 422].includes(failure.status) ? '数据读取失败，请稍后重试' : failureText(failure)
}

export function createAiUsage({ person, view, now, ask, ...deps }: AiUsageDeps) {
  // Calculated at each call, so the query and the file name follow the clock past midnight in a
  // window left open.
  const today = () => shanghaiDate(0, now())
  const isAdmin = computed(() => holdsRole(person(), 'platform_admin'))

  const usage = createLoad({
    // Everything the figures depend on. ask receives the company and period from here, so they
    // belong to the same moment.
    scope: () => ({ company: view.company, period: view.period, isAdmin: isAdmin.value }),
    // For anyone but an administrator the function isn't run: no request goes out, and the state
    // says 没有权限查看.
    ask: ({ company, period }) =>
      askFor(isAdmin.value, async () => {
        const query = sumsQuery(today(), period, company)
        // Without a usable range there is no query, and the load fails with NO_RANGE before any
        // request.
        return query
          ? readResponse(await ask(query), aiUsageOf, usageFailureText)
          : failed(NO_RANGE)
      }),
  })
  // Empty both before loading and when the service doesn't report usage by model, so exportUsage
  // can go by the length alone.
  const models = computed(() => usage.state.data?.models ?? [])
  const people = computed(() => usage.state.data?.people ?? [])
  // Shared by both exports, so that a missing number is written with the same dash as a missing
  // cost.
  const csv = { missing: DASH, number: fmtNum }

  return reactive({
    usage,
    isAdmin,
    models,
    people,
    intro: computed(
      () =>
        `${view.company ? companyShortName(view.company) : '全集团'} · ${periodLabelOf(view.period)}（跟随顶栏）`,
    ),
    /** Exports one table: by model, or by person if there are no rows by model. */
    exportUsage() {
      // Returning here keeps the export to one file; the table by person is saved only if there
      // are no models.
      if (models.value.length > 0)
        return saveRows(deps, {
          name: `模型用量_${today()}`,
          rows: models.value,
          failureText: usage.state.text,
          columns: [
            ['模型', ({ name }) => name],
            ['用在哪', ({ use }) => use],
            ['调用', ({ calls }) => calls],
            ['输入用量', ({ input }) => input],
            ['输出用量', ({ output }) => output],
            ['费用', ({ cost }) => cost],
          ],
          csv,
        })
      saveRows(deps, {
        name: `人员用量_${today()}`,
        rows: people.value,
        failureText: usage.state.text,
        columns: [
          ['人员', ({ name }) => name],
          ['公司', ({ company }) => company],
          ['调用', ({ calls }) => calls],
          ['费用', ({ cost }) => cost],
          ['最近使用', ({ last }) => last],
        ],
        csv,
      })
    },
  })
}
