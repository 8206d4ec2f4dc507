/**
 * The rechecks (回查) of a task: the service judges 7, 14 and 28 days after its end whether the work
 * has helped.
 */
import { lookup } from '../../../../../core/tools/readers'
import { uniqueReasons } from '../../../../base/requests/status_text'
import type { RecheckItem } from '../../evidence/recheck_items'
import { recheckNodes } from '../../evidence/recheck_milestones'
import { isEnded } from '../../shared/task'
import type { Task } from '../../shared/task'

/**
 * Two states share one text, so `no_effect` and `worse` for the same day count as a single
 * verdict.
 */
const VERDICTS: Readonly<Record<string, string>> = {
  effective: '见效',
  no_effect: '未见效',
  worse: '未见效',
  inconclusive: '无法判断',
}
const WAITING = '待回查'
const isVerdict = (state: string) => state !== '' && state !== WAITING

/**
 * Merges the planned days with the results of the service. If day 7 has the states `effective` and
 * `worse`, two different verdicts remain and it shows 多条结论; with `worse` alone it shows 未见效.
 */
export function recheckDaysOf(task: Task, items: readonly RecheckItem[], today: string) {
  return recheckNodes(task, today).map(({ key, label, date, state }) => {
    const found = items.filter(({ day }) => `d${day}` === key)
    const verdicts = new Set(
      found.map((item) => lookup(VERDICTS, item.state) ?? item.state).filter(isVerdict),
    )
    // A day that is due but has no verdict yet shows as waiting. This is the default below, used
    // when the set is empty.
    const waits = state === '已到期' ? WAITING : state
    const [verdict = waits] = verdicts
    // The end of the task is checked first, so an unfinished task shows 未到 whatever results exist.
    return {
      label,
      date: found.find((item) => item.date !== '')?.date ?? date,
      state: !isEnded(task) ? '未到' : verdicts.size > 1 ? '多条结论' : verdict,
      note: uniqueReasons(found.map((item) => item.note)).join('；'),
    }
  })
}

/**
 * An empty state or 待回查 doesn't count, so items that all still wait give false.
 */
export const hasVerdict = (items: readonly RecheckItem[]) =>
  items.some(({ state }) => isVerdict(state))

/** The note below the recheck days. */
export function recheckNote(task: Task, items: readonly RecheckItem[]): string {
  if (!isEnded(task)) return '任务结束后才开始回查。'
  return hasVerdict(items)
    ? '回查结果由分析系统按第 7、14、28 天回推。'
    : '暂时没有这项数据：第 7、14、28 天的结论还没回来。'
}
