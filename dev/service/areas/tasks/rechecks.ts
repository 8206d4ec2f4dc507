/** The effect of an ended task, checked 7, 14 and 28 days after its end. */
import { addDays } from '../../../../src/core/tools/days'
import { createRandom } from '../../data/random'
import { dayOf } from '../../time'
import { isEnded } from './todo'
import type { Todo } from './todo'

const DAYS = [7, 14, 28]
const METRICS = ['近 7 天订单', '近 7 天付款金额', '退款率']

const verdict = (code: string, label: string, text: string, change: number) => ({
  code,
  label,
  text,
  change,
})
/**
 * The last number is the factor from the value before to the value after: 50 orders at 1.1 become
 * 55.
 */
const VERDICTS = [
  verdict('effective', '见效', '订单比办理前多了一成', 1.1),
  verdict('effective', '有效', '客户回来订了两次', 1.4),
  verdict('no_effect', '未见效', '和办理前差不多', 1),
  verdict('inconclusive', '无法判断', '这几天有大促，看不出来', 1.8),
]

/**
 * Seeded by the task's id. Days still to come draw nothing and stand last, so verdicts already
 * given stay the same when a later day falls due.
 */
export function rechecksOf(todo: Todo, now: number) {
  if (!isEnded(todo)) return []
  const random = createRandom(todo.id)
  return DAYS.flatMap((day) => {
    // For a task that ended on 2 March, the first check is due on 9 March. It is still pending on
    // that day and has a verdict from 10 March.
    const due_date = addDays(dayOf(todo.updatedAt), day)
    const node = { recheck_day: day, due_date, row_key: todo.rows[0]?.key ?? null }
    // A day's data arrive in the following night.
    if (due_date >= dayOf(now)) return [{ ...node, verdict: '', verdict_label: '待回查' }]
    // Some checks use two metrics, which can come to different conclusions.
    return METRICS.slice(0, random.happens(0.25) ? 2 : 1).map((metric_key) => {
      const { code, label, text, change } = random.pick(VERDICTS)
      // Drawn separately for each metric, so two metrics of one check have unrelated values.
      const before_value = random.integer(12, 90)
      return {
        ...node,
        verdict: code,
        verdict_label: label,
        verdict_text: text,
        metric_key,
        before_value,
        after_value: Math.round(before_value * change),
        source: '经营分析',
        judged_at: `${addDays(due_date, 1)}T06:40:00+08:00`,
      }
    })
  })
}
