/** The clearance record: what happens to stock that doesn't sell. */
import { bodyOf, issueOf } from '../../shared/body_check'
import type { BodyCheck } from '../../shared/body_check'
import { choices, isChoice } from '../../shared/choices'

export const CLEAR_OPTIONS = choices({ clear: '清仓', transfer: '调拨', keep: '保留' })

export interface ClearanceForm {
  readonly clear_action: string
  readonly clear_reason: string
  readonly execute_date: string
  readonly execute_method: string
  readonly seasonal: boolean
  /** The months of peak sales as typed, such as 11，12、1月. */
  readonly peak_months: string
}

export const emptyClearance = () => ({
  clear_action: '',
  clear_reason: '',
  execute_date: '',
  execute_method: '',
  seasonal: false,
  peak_months: '',
})

export const CLEARANCE_TEXT_MAX = 200

/** Whether the form has a field for the months of peak sales. */
export const asksMonths = ({
  clear_action,
  seasonal,
}: Pick<ClearanceForm, 'clear_action' | 'seasonal'>) => clear_action === 'keep' && seasonal

/**
 * Runs of commas, 、 and spaces count as one separator, and a final 月 is dropped: `11，12、1月` gives
 * 11, 12 and 1. The filter removes the empty parts that leading or trailing separators leave.
 */
const monthsIn = (text: string): string[] =>
  text
    .split(/[,，、\s]+/)
    .map((month) => month.replace(/月$/, ''))
    .filter(Boolean)

/**
 * The digits are checked first because `Number` alone would also accept texts such as `1e1`, which
 * is 10.
 */
const isMonth = (month: string) =>
  /^\d{1,2}$/.test(month) && Number(month) >= 1 && Number(month) <= 12

/**
 * Returns the first issue found, or the body with trimmed texts. `peak_months` is included only if
 * the form asks for it.
 */
export function clearanceBody(form: ClearanceForm): BodyCheck<keyof ClearanceForm> {
  const reason = form.clear_reason.trim()
  const method = form.execute_method.trim()
  if (!isChoice(CLEAR_OPTIONS, form.clear_action))
    return issueOf('clear_action', '请选处理方式：清仓、调拨或保留')
  if (reason === '') return issueOf('clear_reason', '请写清为什么这样处理')
  if (reason.length > CLEARANCE_TEXT_MAX)
    return issueOf('clear_reason', `理由最多 ${CLEARANCE_TEXT_MAX} 个字`)
  if (method === '') return issueOf('execute_method', '请填写执行方式')
  if (method.length > CLEARANCE_TEXT_MAX)
    return issueOf('execute_method', `执行方式最多 ${CLEARANCE_TEXT_MAX} 个字`)
  if (!/^\d{4}-\d\d-\d\d$/.test(form.execute_date)) return issueOf('execute_date', '请选执行日')

  // `seasonal` comes from `asksMonths`, not from the checkbox, so a tick that remains after
  // switching from 保留 to 清仓 is sent as false.
  const body = {
    clear_action: form.clear_action,
    clear_reason: reason,
    execute_date: form.execute_date,
    execute_method: method,
    seasonal: asksMonths(form),
  }
  // A field that isn't shown is neither checked nor sent.
  if (!asksMonths(form)) return bodyOf(body)
  const months = monthsIn(form.peak_months)
  // Needed because `every` is true for an empty list, so input such as a single comma would
  // otherwise pass as valid months.
  if (months.length === 0) return issueOf('peak_months', '勾了季节品要填旺季月份，比如 11,12,1')
  if (!months.every(isMonth))
    return issueOf('peak_months', '旺季月份写成 11,12,1 这样（1 到 12 月）')
  // Converting to numbers first lets the set merge `2` and `02`. The comparison is numeric because
  // the default sort would put 11 before 2: `11,2,02` is sent as `2,11`.
  const sorted = [...new Set(months.map(Number))].sort((a, b) => a - b)
  return bodyOf({ ...body, peak_months: sorted.join() })
}
