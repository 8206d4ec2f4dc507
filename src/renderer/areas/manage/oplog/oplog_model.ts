import { computed, reactive, shallowReactive } from 'vue'
import { shanghaiDate } from '../../../../core/tools/days'
import type { ApiResult } from '../../../../shared/records'
import { createLoad } from '../../../base/model_kit/load'
import { failed, readResponse } from '../../../base/model_kit/load_result'
import { readPages } from '../../../base/model_kit/pages'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { withMalformedText } from '../../../base/requests/status_text'
import { samePerson } from '../../../base/same_person'
import { NO_RANGE, sumsQuery } from '../records/manage_range'
import type { SumsQuery } from '../records/manage_range'
import type { LogEntry } from '../shared/log_entry'
import { failureOf } from '../shared/manage_texts'
import { countsOf, oplogOptionsOf, oplogPageOf, roleText } from './oplog_entries'

const PAGE_SIZE = 50

export interface OplogQuery extends SumsQuery {
  readonly action?: string
  readonly q?: string
  readonly role?: string
}

export interface OplogDeps extends Pick<ScreenDeps, 'view' | 'now' | 'who' | 'toast' | 'saveFile'> {
  readonly requests: {
    readonly options: () => Promise<ApiResult>
    readonly list: (
      query: OplogQuery & { readonly limit: number; readonly before?: string | number },
    ) => Promise<ApiResult>
    /** Resolves to the exported log as bytes. */
    readonly file: (query: OplogQuery) => Promise<ApiResult>
  }
}

export const NO_FILTERS = Object.freeze({ role: '', action: '', keyword: '' })
export type OplogFilters = Readonly<Record<keyof typeof NO_FILTERS, string>>

const logFailureText = withMalformedText(failureOf('操作日志'), '数据服务返回不完整，请刷新')
const fileFailureText = failureOf('导出')

export function createOplog({ view, now, who, toast, saveFile, requests }: OplogDeps) {
  const state = shallowReactive({
    filters: NO_FILTERS as OplogFilters,
    /** The keyword of the last search; the search box may already contain another one. */
    keyword: '',
    /** The entry, not its id, so that the drawer stays open when a reload drops the entry. */
    opened: null as LogEntry | null,
    /** The days of the last request. */
    days: null as SumsQuery | null,
    saving: false,
  })

  const sums = () => sumsQuery(shanghaiDate(0, now()), view.period, view.company)
  /** The request parameters, shared by the list and the export. */
  function query(): OplogQuery | null {
    const days = sums()
    const { role, action } = state.filters
    return (
      days && {
        ...days,
        ...(action && { action }),
        ...(state.keyword && { q: state.keyword }),
        ...(role && { role }),
      }
    )
  }

  const options = createLoad({
    ask: async () =>
      readResponse(await requests.options(), oplogOptionsOf, failureOf('操作日志的筛选条件')),
  })
  const log = createLoad({
    scope: query,
    async ask(logQuery, reading) {
      state.days = logQuery
      if (logQuery === null) return failed(NO_RANGE)
      return readPages({
        reading,
        rest: 'button',
        ask: (before) =>
          requests.list({ ...logQuery, limit: PAGE_SIZE, ...(before !== null && { before }) }),
        read: oplogPageOf,
        failureText: logFailureText,
      })
    },
  })
  const entries = computed(() => log.state.data?.items ?? [])

  /** Applies the typed keyword. */
  const search = () => void (state.keyword = state.filters.keyword.trim())
  /**
   * Runs `changeQuery`. If the query stays the same, the log is reloaded, because repeating a
   * search should show new entries.
   */
  function reloadIfUnchanged(changeQuery: () => void) {
    const before = log.scope()
    changeQuery()
    if (log.scope() === before) void log.load()
  }

  async function exportLog() {
    // Leaving the search box with a click starts its search only after that click.
    search()
    const logQuery = query()
    if (logQuery === null || state.saving) return
    const isSame = samePerson(who)
    state.saving = true
    const response = await requests.file(logQuery)
    state.saving = false
    if (!isSame()) return
    if (!response.ok || !(response.data instanceof Uint8Array))
      return toast.error(fileFailureText(response))
    const days = [logQuery.start, logQuery.end].map((day) => day.replaceAll('-', ''))
    void saveFile(`操作日志_${days.join('-')}.csv`, response.data, { done: '已导出操作日志' })
  }

  return reactive({
    state,
    options,
    log,
    /** Filters by role again, as the service may return other roles, too. */
    shown: computed(() =>
      entries.value.filter((entry) => roleText(entry).includes(state.filters.role)),
    ),
    counts: computed(() => countsOf(entries.value)),
    search,
    searchAgain: () => reloadIfUnchanged(search),
    reset: () =>
      reloadIfUnchanged(() => {
        state.filters = NO_FILTERS
        state.keyword = ''
      }),
    exportLog,
  })
}
