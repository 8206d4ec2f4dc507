/*
 * Loads the usage statistics for the company and period selected in the view, and offers them with
 * an introductory line and an export of the pages. The selection is turned into a query, the
 * response is parsed into rows, and both the line and the export read that one loaded result. A
 * selection without a valid range ends in an error text and sends no request.
 */
import { computed, reactive } from 'vue'
import { companyShortName } from '../../../../core/companies'
import { shanghaiDate } from '../../../../core/tools/days'
import { fmtNum } from '../../../../core/tools/numbers'
import type { ApiResult } from '../../../../shared/records'
import { createLoad } from '../../../base/model_kit/load'
import { failed, readResponse } from '../../../base/model_kit/load_result'
import { saveRows } from '../../../base/model_kit/save_rows'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { withMalformedText } from '../../../base/requests/status_text'
import { periodLabelOf } from '../../../base/top_bar_state/periods'
import { NO_RANGE, sumsQuery } from '../records/manage_range'
import type { SumsQuery } from '../records/manage_range'
import { failureOf } from '../shared/manage_texts'
import { usageOf } from './usage_rows'

export interface UsageDeps extends Pick<ScreenDeps, 'view' | 'now' | 'toast' | 'saveCsv'> {
  readonly ask: (query: SumsQuery) => Promise<ApiResult>
}

const failureText = withMalformedText(failureOf('使用分析'), '数据服务返回不完整，请刷新或更新后台')

export function createUsage({ view, now, ask, ...deps }: UsageDeps) {
  // Computed at each call, so a load or an export after midnight uses the new day.
  const today = () => shanghaiDate(0, now())

  const usage = createLoad({
    // Company and period are handed to `ask` as one scope, so a request uses the pair it was
    // started for.
    scope: () => ({ company: view.company, period: view.period }),
    async ask({ company, period }) {
      const query = sumsQuery(today(), period, company)
      return query ? readResponse(await ask(query), usageOf, failureText) : failed(NO_RANGE)
    },
  })

  return reactive({
    usage,
    /** The company and period shown, and how long usage records are kept. */
    intro: computed(() => {
      const { data } = usage.state
      // Without a selected company, the response decides whether the figures cover all companies.
      // Until it arrives, the user's own company is named and the part about retention is left
      // out.
      return [
        view.company ? companyShortName(view.company) : data?.coversAll ? '全部公司' : '本公司',
        `${periodLabelOf(view.period)}（跟随顶栏）`,
        data &&
          (data.retention === null ? '使用记录保留天数缺数' : `使用记录保留 ${data.retention} 天`),
      ]
        .filter(Boolean)
        .join(' · ')
    }),
    exportPages() {
      saveRows(deps, {
        name: `使用分析_${today()}`,
        rows: usage.state.data?.pages ?? [],
        failureText: usage.state.text,
        columns: [
          ['页面', ({ label }) => label],
          ['系统', ({ system }) => system],
          ['进入次数', ({ count }) => count],
          ['人数', ({ people }) => people],
          ['占全部', ({ share }) => share],
        ],
        csv: { missing: '缺数', number: fmtNum },
      })
    },
  })
}
