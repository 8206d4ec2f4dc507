/** Handles, accepts, rejects, skips and reassigns the rows of a task. */
import { validEntries, obj, str } from '../../../../../src/core/tools/readers'
import type { Rec } from '../../../../../src/core/tools/readers'
import { text } from '../../../../../src/core/tools/shapes'
import { RECALL_RESPONSES } from '../../../../../src/renderer/areas/tasks/action/bodies/recall'
import {
  DIFFERENT_RULES,
  missingLabels,
  missingText,
  ruleChoice,
  ruleFormsOf,
} from '../../../../../src/renderer/areas/tasks/rule_forms/rule_forms'
import { nameOf } from '../../../../../src/renderer/areas/tasks/shared/choices'
import {
  jstBody,
  JST_BOSS_CATEGORY,
  JST_OPS_CATEGORY,
} from '../../../../../src/renderer/areas/tasks/shared/product_follow'
import type { Colleague } from '../../../data/staff'
import { Refusal } from '../../../router'
import { bodyOrRefusal, checkDetails } from '../detail_checks'
import { isEnded } from '../todo'
import type { Todo, TodoRow } from '../todo'
import { writeTrail } from '../todo_steps'
import { RULE_FORMS } from './rule_forms'

/** The first three are offered with each row, the other two only in the daily lists. */
export type RowAction = 'handle' | 'accept' | 'reject' | 'skip' | 'assign'

const FORMS = ruleFormsOf(RULE_FORMS) ?? {}

/** Whether the row's status allows the action. The person's rights are checked elsewhere. */
export const isRowReady = ({ status }: TodoRow, action: RowAction) =>
  action === 'accept' || action === 'reject'
    ? status === 'check'
    : status === 'open' || status === 'in_progress'

/** The rows that a request names. Throws if a row has changed since it was loaded. */
export function rowsOf(todo: Todo, body: Rec): TodoRow[] {
  const refs = validEntries(body.rows, obj)
  const rows = refs.flatMap(({ row_key }) => todo.rows.find(({ key }) => key === row_key) ?? [])
  if (refs.length === 0 || rows.length < refs.length) throw new Refusal(422, '请先勾选要办理的行')
  if (refs.some(({ revision }, at) => revision !== rows[at]?.revision))
    throw new Refusal(409, '有行刚被同事办过，请刷新后再办')
  return rows
}

function checkHandled({ category }: Todo, rows: readonly TodoRow[], body: Rec, today: string) {
  if (category === JST_BOSS_CATEGORY || category === JST_OPS_CATEGORY)
    return bodyOrRefusal(
      jstBody(
        category,
        {
          decision_code: text(body.decision_code),
          skip_reason_code: text(body.skip_reason_code),
          assigned_shop_code: text(body.assigned_shop_code),
          action_codes: validEntries(body.action_codes, str),
          link_id: text(body.link_id),
        },
        text(body.result),
      ),
    )
  if (rows.length > 1 && rows.some(({ asks }) => asks.recall))
    throw new Refusal(422, '召回要一个客户一个客户填')
  const rules = rows.map(({ rule }) => rule)
  const choice = ruleChoice(FORMS, rules)
  if (choice.kind === 'conflict') throw new Refusal(422, DIFFERENT_RULES)
  if (choice.kind === 'none') rows.forEach(({ asks }) => checkDetails(asks, body, today))
  else {
    const missing = missingLabels(choice.form.fields, obj(body.form_values) ?? {})
    if (missing.length > 0) throw new Refusal(422, missingText(missing))
  }
  return {}
}

/**
 * Joins the reported result with the answers of the rule's form or of the recall record (召回), as
 * the text that lists show.
 */
function resultText(rows: readonly TodoRow[], body: Rec): string {
  const choice = ruleChoice(
    FORMS,
    rows.map(({ rule }) => rule),
  )
  const values = obj(body.form_values) ?? {}
  const filled = choice.kind === 'form' ? choice.form.fields : []
  return [
    text(body.result).trim(),
    ...filled.map(({ key, options }) => {
      const value = text(values[key])
      return (
        text(validEntries(options, obj).find((option) => option.value === value)?.label) || value
      )
    }),
    nameOf(RECALL_RESPONSES, text(body.recall_response)),
    text(body.recall_reason_note),
  ]
    .filter(Boolean)
    .join('；')
}

/** [new status, name in the task's history] */
const STEPS = {
  handle: ['check', '办理'],
  accept: ['done', '验收'],
  reject: ['in_progress', '退回'],
  skip: ['dropped', '不做'],
  assign: ['open', '改派'],
} as const

/** Derives a task's status from its rows. */
export function settleRows(todo: Todo) {
  const open = todo.rows.filter((row) => !isEnded(row))
  if (open.length === 0)
    todo.status = todo.rows.some(({ status }) => status === 'done') ? 'done' : 'dropped'
  else if (open.every(({ status }) => status === 'check')) todo.status = 'check'
  else if (todo.status !== 'blocked' && !todo.unapproved) todo.status = 'in_progress'
  todo.checking = todo.status === 'check' ? 'submit' : null
  todo.closedBy = isEnded(todo) ? 'accept' : null
}

export interface RowStep {
  readonly action: RowAction
  readonly by: Colleague
  readonly at: number
  readonly body: Rec
  /** The new owner, if rows are reassigned. */
  readonly owner?: Colleague
}

/** Changes the rows. The caller has checked that the person may do so. */
export function changeRows(todo: Todo, rows: readonly TodoRow[], step: RowStep, today: string) {
  const { action, by, at, body, owner } = step
  const [status, label] = STEPS[action]
  const result = text(body.result).trim()
  if (action === 'reject' && result === '') throw new Refusal(422, '请写明退回原因')
  if (action === 'skip' && result === '') throw new Refusal(422, '请写清不做的原因')
  const answer = action === 'handle' ? checkHandled(todo, rows, body, today) : null
  for (const row of rows) {
    row.revision += 1
    row.status = status
    row.owner = owner ?? row.owner
    if (action === 'accept') Object.assign(row, { acceptor: by, acceptedAt: at })
    if (answer)
      Object.assign(row, { result: resultText(rows, body), answer, handler: by, handledAt: at })
    // Decisions on which products to follow need no acceptance.
    if (answer && todo.category === JST_BOSS_CATEGORY) row.status = 'done'
  }
  settleRows(todo)
  writeTrail(todo, action, `${label} ${String(rows.length)} 行`, by, at, { note: result })
}
