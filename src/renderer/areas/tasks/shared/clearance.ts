/** How stock that doesn't sell is cleared. */
import { bodyOf, issueOf } from './body_check'
import type { BodyCheck } from './body_check'
import { choices, isChoice } from './product_follow'

export const CLEAR_OPTIONS = choices({ clear: '清仓', transfer: '调拨', keep: '保留' })

export interface ClearanceForm {
  readonly action: string
  readonly reason: string
  readonly date: string
  readonly method: string
  readonly seasonal: boolean
  /** The months in which it sells, as people write them: 11，12、1月. */
  readonly months: string
}

export const emptyClearance = () => ({
  action: '',
  reason: '',
  date: '',
  method: '',
  seasonal: false,
  months: '',
})

export const CLEARANCE_TEXT_MAX = 200

/** Whether the months are asked for at all. */
export const asksMonths = ({ action, seasonal }: Pick<ClearanceForm, 'action' | 'seasonal'>) =>
  action === 'keep' && seasonal

const monthsIn = (text: string): string[] =>
  text
    .split(/[,，、\s]+/)
    .map((month) => month.replace(/月$/, ''))
    .filter(Boolean)

const isMonth = (month: string) =>
  /^\d{1,2}$/.test(month) && Number(month) >= 1 && Number(month) <= 12

export function clearanceBody(form: ClearanceForm): BodyCheck<keyof ClearanceForm> {
  const reason = form.reason.trim()
  const method = form.method.trim()
  if (!isChoice(CLEAR_OPTIONS, form.action))
    return issueOf('action', '请选处理方式：清仓、调拨或保留')
  if (reason === '') return issueOf('reason', '请写清为什么这样处理')
  if (reason.length > CLEARANCE_TEXT_MAX)
    return issueOf('reason', `理由最多 ${CLEARANCE_TEXT_MAX} 个字`)
  if (method === '') return issueOf('method', '请填写执行方式')
  if (method.length > CLEARANCE_TEXT_MAX)
    return issueOf('method', `执行方式最多 ${CLEARANCE_TEXT_MAX} 个字`)
  if (!/^\d{4}-\d\d-\d\d$/.test(form.date)) return issueOf('date', '请选执行日')

  const body = {
    clear_action: form.action,
    clear_reason: reason,
    execute_date: form.date,
    execute_method: method,
    seasonal: asksMonths(form),
  }
  // A field that isn't shown is neither checked nor sent.
  if (!asksMonths(form)) return bodyOf(body)
  const months = monthsIn(form.months)
  if (months.length === 0) return issueOf('months', '勾了季节品要填旺季月份，比如 11,12,1')
  if (!months.every(isMonth)) return issueOf('months', '旺季月份写成 11,12,1 这样（1 到 12 月）')
  const sorted = [...new Set(months.map(Number))].sort((a, b) => a - b)
  return bodyOf({ ...body, peak_months: sorted.join() })
}
