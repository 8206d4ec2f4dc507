/**
 * Checks the fields for handling, accepting or rejecting rows of a task, and creates the request
 * body.
 */
import { bodyOf, issueOf, joined, within } from '../../shared/body_check'
import { rowIdentity, rowRef } from '../../shared/card_rows'
import type { CardAction, CardRow } from '../../shared/card_rows'
import { JST_BOSS_CATEGORY, JST_OPS_CATEGORY, jstBody } from '../../shared/product_follow'
import type { ProductFollowForm } from '../../shared/product_follow'
import { isLightRecall, recallBody } from './recall'
import type { RecallForm } from './recall'
import { outcomeBody } from './task_bodies'
import type { OutcomeForm } from './task_bodies'

export interface CardRowForm extends ProductFollowForm, OutcomeForm {
  /** Sent as `result`. */
  readonly note: string
  readonly recall: RecallForm
}

export interface CardRowContext {
  readonly category: string | null
  readonly today: string
  /**
   * Whether the rule that created the rows has its own form, which replaces the fields for result
   * and outcome.
   */
  readonly hasRuleForm: boolean
}

const RESULT_MAX = 2000

const isFollowUp = (category: string | null): category is string =>
  category === JST_BOSS_CATEGORY || category === JST_OPS_CATEGORY

/**
 * The reasons for winning back customers, such as `churn`: one for each row or task that requires a
 * recall record.
 */
export const recallTriggers = (rows: readonly Pick<CardRow, 'needRecall' | 'recallTrigger'>[]) =>
  rows.filter(({ needRecall }) => needRecall).map(({ recallTrigger }) => recallTrigger)

/** Why the action can't be applied to the selected rows; null if it can. */
export function choiceIssue(rows: readonly CardRow[], action: CardAction): string | null {
  if (rows.length === 0) return '请先勾选要办理的行'
  if (new Set(rows.map(rowIdentity)).size < rows.length) return '选择里有重复的行，请重新选择'
  if (!rows.every(({ actions }) => actions.includes(action)))
    return '有行的状态或办理权限已变化，请刷新后重新选择'
  const needsRecall = action === 'handle' && recallTriggers(rows).length > 0
  return needsRecall && rows.length > 1 ? '召回要一个客户一个客户填' : null
}

export function cardRowBody(
  rows: readonly CardRow[],
  action: CardAction,
  form: CardRowForm,
  { category, today, hasRuleForm }: CardRowContext,
) {
  const wrong = choiceIssue(rows, action)
  if (wrong) return issueOf<never>(null, wrong)

  const handles = action === 'handle'
  const recalls = handles ? recallTriggers(rows) : []
  const decides = handles && category === JST_BOSS_CATEGORY
  const result = form.note.trim()
  const isOptional =
    action === 'accept' || decides || recalls.length > 0 || (handles && hasRuleForm)
  if (result === '' && !isOptional)
    return issueOf('note', action === 'reject' ? '请写明退回原因' : '请填写这次办理的结果')
  if (result.length > RESULT_MAX) return issueOf('note', `结果最多填写 ${RESULT_MAX} 个字`)

  const base = bodyOf({ rows: rows.map(rowRef), result })
  if (recalls.length > 0)
    return joined(base, within('recall', recallBody(form.recall, today, isLightRecall(recalls))))
  if (handles && isFollowUp(category)) return joined(base, jstBody(category, form, result))
  if (handles && !hasRuleForm && rows.some(({ needOutcome }) => needOutcome))
    return joined(base, outcomeBody(form))
  return base
}
