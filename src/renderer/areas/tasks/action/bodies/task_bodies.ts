/** Checks what the user has entered about a task, and builds the request bodies. */
import { addDays, isoDate } from '../../../../../core/tools/days'
import { bodyOf, issueOf } from '../../shared/body_check'
import { OUTCOME_OPTIONS, OUTCOME_TEXT } from './customer_outcomes'
import { REASON_DIALOG, REASON_MAX, REASON_OTHER_ERROR, REASON_PICK_ERROR } from './task_reasons'
import { REPORT_BACK_DAYS, REPORT_EVIDENCE_MAX, REPORT_NOTE_MAX } from './task_report_limits'

/** Checks the reason for blocking a task or for asking to drop it, and builds the request body. */
export function reasonBody(kind: 'block' | 'drop', code: string | null, text: string) {
  const reason = REASON_DIALOG[kind].codes.find((each) => each.code === code)
  if (!reason) return issueOf('code', REASON_PICK_ERROR)
  const explanation = text.trim()
  if (explanation === '' && reason.code === 'other') return issueOf('text', REASON_OTHER_ERROR)
  if (explanation.length > REASON_MAX) return issueOf('text', `内容太长了，最多 ${REASON_MAX} 个字`)
  return bodyOf({ reason: explanation || reason.name, reason_code: reason.code })
}

export const emptyReport = () => ({
  note: '',
  evidence: '',
  /** The day on which the work was done; empty for today. */
  acted_on: '',
  /** Whether only a part of the work was done. */
  partial: false,
})
export type ReportForm = Readonly<ReturnType<typeof emptyReport>>

/** Checks a progress report and builds the request body. */
export function reportBody({ acted_on, partial, ...form }: ReportForm, today: string) {
  const body = {
    note: form.note.trim(),
    evidence: form.evidence.trim(),
    ...(partial && { partial }),
  }
  if (body.note === '') return issueOf('note', '请写清做了什么')
  if (body.note.length > REPORT_NOTE_MAX)
    return issueOf('note', `做了什么最多 ${REPORT_NOTE_MAX} 个字`)
  if (body.evidence.length > REPORT_EVIDENCE_MAX)
    return issueOf('evidence', `凭证最多 ${REPORT_EVIDENCE_MAX} 个字`)
  if (acted_on === '') return bodyOf(body)
  if (isoDate(acted_on) === null) return issueOf('acted_on', '日期写成 2026-10-26 这样')
  if (acted_on > today) return issueOf('acted_on', '实际做的日期不能晚于今天')
  if (acted_on < addDays(today, -REPORT_BACK_DAYS))
    return issueOf('acted_on', `最多补 ${REPORT_BACK_DAYS} 天前的`)
  return bodyOf({ ...body, acted_on })
}

export const emptyOutcome = () => ({
  outcome_code: '',
  outcome_note: '',
  /** The day on which the customer promised to pay. */
  promise_date: '',
})
export type OutcomeForm = Readonly<ReturnType<typeof emptyOutcome>>

/** Checks the outcome of a talk with a customer and builds the request body. */
export function outcomeBody({ outcome_code, outcome_note, promise_date }: OutcomeForm) {
  const { pickError, otherError, dateError, noteMax } = OUTCOME_TEXT
  if (!OUTCOME_OPTIONS.some((each) => each.code === outcome_code))
    return issueOf('outcome_code', pickError)
  const text = outcome_note.trim()
  if (text.length > noteMax) return issueOf('outcome_note', `补充说明最多 ${noteMax} 个字`)
  if (outcome_code === 'other' && text === '') return issueOf('outcome_note', otherError)
  const body = { outcome_code, ...(text && { outcome_note: text }) }
  if (outcome_code !== 'promise_pay') return bodyOf(body)
  const day = promise_date.trim()
  if (day === '') return issueOf('promise_date', dateError)
  return isoDate(day) === null
    ? issueOf('promise_date', '日期写成 2026-10-28 这样')
    : bodyOf({ ...body, promise_date: day })
}
