/** The checks for administrators: system status, held-back messages, shop owners, today's log. */
import { computed, reactive, shallowReactive } from 'vue'
import { COMPANIES } from '../../../../core/companies'
import { formatTime, shanghaiDate } from '../../../../core/tools/days'
import { createLoad } from '../../../base/model_kit/load'
import { failed, loaded, readResponse, unreadable } from '../../../base/model_kit/load_result'
import { saveRows } from '../../../base/model_kit/save_rows'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { joinFailures } from '../../../base/requests/status_text'
import { samePerson } from '../../../base/same_person'
import { heldBackLinesOf } from './check_rows'
import { logCounts, recentLogs } from './log_counts'
import { logRowsOf } from './log_entries'
import type { LogRow } from './log_entries'
import { monitorOf } from './monitor_signals'
import { ownerGapsOf } from './owner_gaps'
import { LOG_SIZE } from './system_api'
import type { SystemApi } from './system_api'
import { failureText } from './system_texts'

export interface SystemDeps extends Pick<ScreenDeps, 'now' | 'who' | 'toast' | 'saveCsv'> {
  readonly requests: SystemApi
}

export function createSystem(deps: SystemDeps) {
  const { requests, now, who, toast } = deps
  // Computed anew at each call, so that a window left open overnight moves on to the new day.
  const today = () => shanghaiDate(0, now())

  const monitor = createLoad({
    ask: async () => readResponse(await requests.monitor(), monitorOf, failureText),
  })
  const heldBack = createLoad({
    ask: async () => readResponse(await requests.heldBack(), heldBackLinesOf, failureText),
  })
  // Shared by the log on the screen and the export, so both read an answer in the same way. The
  // export calls it directly and leaves the state of `log` alone until it has data.
  const askLog = async (day: string) =>
    readResponse(await requests.log(day), logRowsOf, failureText)
  const log = createLoad({ scope: today, ask: askLog })
  const gaps = createLoad({
    async ask() {
      const responses = await Promise.all(COMPANIES.map(({ oaId }) => requests.ownerGaps(oaId)))
      // Promise.all keeps the order of COMPANIES, so the first refusing company in that list
      // decides the text and the status. A company that answers without `shops_ok: true` isn't a
      // refusal: the sum is loaded, with null counts.
      const refusal = responses.find(({ ok }) => !ok)
      if (refusal) return failed(failureText(refusal), refusal.status)
      const sum = ownerGapsOf(responses.map(({ data }) => data))
      return sum ? loaded(sum) : unreadable(failureText)
    },
  })

  const exporting = shallowReactive({ busy: false })
  /** Exports today's log. Loads it again first, as the entries on the screen may be outdated. */
  async function exportLog() {
    // The flag is set before the first await, so a second click returns here while the first
    // export is running.
    if (exporting.busy) return
    // Remembers who started the export. If somebody else is signed in when the answer arrives,
    // they get neither the file nor a message.
    const isSame = samePerson(who)
    // Read once, so the request and the file name agree even if midnight passes in between.
    const day = today()
    exporting.busy = true
    const { data } = await askLog(day)
    // Cleared before the returns below, so that neither of them leaves the export blocked.
    exporting.busy = false
    if (!isSame()) return
    // Only a failed or unreadable answer is null. An empty log goes on to saveRows, which gets its
    // own text for that.
    if (data === null) return toast.error('导出没成功，请重试')
    // Updates the entries on the screen, too, unless they are being loaded anyway.
    if (!log.state.busy) log.change(() => data)
    // Saves all loaded entries, whereas `logRows` shows just the latest eight.
    saveRows<LogRow>(deps, {
      name: `操作日志_${day}_最近${String(LOG_SIZE)}条`,
      rows: data,
      columns: [
        ['时间', ({ time }) => (time ? formatTime(time) : '暂未提供')],
        ['操作人', ({ actor }) => actor],
        ['角色', ({ roles }) => roles],
        ['动作', ({ action }) => action],
        ['对象', ({ target }) => target],
        ['结果', ({ result }) => result],
      ],
      emptyText: '今天没有操作日志记录',
    })
  }

  // `reactive` unwraps the computed values, so they are read as `system.problems`, without
  // `.value`.
  return reactive({
    monitor,
    heldBack,
    log,
    gaps,
    loads: [monitor, heldBack, log, gaps],
    exporting,
    exportLog,
    /** Why the log can't be exported; null if it can. */
    exportDisabledReason: computed(() => {
      // The order matters: without data, a running or failed load would otherwise be reported as
      // an empty log.
      if (log.state.kind === 'loading') return '正在读取日志'
      if (log.state.text) return '日志读取失败'
      return log.state.data?.length ? null : '当前没有可导出的日志'
    }),
    problems: computed(() =>
      joinFailures({
        系统状态: monitor.state.text,
        投递: heldBack.state.text,
        操作日志: log.state.text,
        账号与路由: gaps.state.text,
      }),
    ),
    logRows: computed(() => recentLogs(log.state.data ?? [])),
    counts: computed(() => log.state.data && logCounts(log.state.data)),
  })
}
export type SystemCheck = ReturnType<typeof createSystem>
