/** Handling, accepting and sending back the rows of a task. */
import { kept, obj, str } from '../../../../../src/core/tools/readers'
import type { Rec } from '../../../../../src/core/tools/readers'
import { text } from '../../../../../src/core/tools/shapes'
import {
  jstBody,
  JST_BOSS_CATEGORY,
  JST_OPS_CATEGORY,
} from '../../../../../src/renderer/areas/tasks/shared/product_follow'
import {
  fieldsFor,
  missingLabels,
  missingText,
  ruleFormsOf,
} from '../../../../../src/renderer/areas/tasks/shared/rule_forms'
import type { Colleague } from '../../../data/staff'
import { Refusal } from '../../../router'
import { checkAsked, whole } from '../answers'
import { isEnded } from '../todo'
import type { Todo, TodoRow } from '../todo'
import { writeTrail } from '../todo_steps'
import { RULE_FORMS } from './rule_forms'

export type RowAction = 'handle' | 'accept' | 'reject'

const FORMS = ruleFormsOf(RULE_FORMS) ?? {}

/** Whether a row is in a state for this, whoever asks. */
export const isRowReady = (row: TodoRow, action: RowAction) =>
  action === 'handle'
    ? row.status === 'open' || row.status === 'in_progress'
    : row.status === 'check'

/** The rows that a request names, as they are now. */
export function rowsOf(todo: Todo, body: Rec): TodoRow[] {
  // Unknown keys drop out here, so three references with two rows found refuse the whole request.
  // The next check pairs references and rows by position, which works only because their numbers
  // are equal by then.
  const refs = kept(body.rows, obj)
  const rows = refs.flatMap(({ row_key }) => todo.rows.find(({ key }) => key === row_key) ?? [])
  if (refs.length === 0 || rows.length < refs.length) throw new Refusal(422, '请先勾选要办理的行')
  // `answerRows` raises a row's revision with each change. If two people both saw revision 4, the
  // first request makes it 5 and the second is refused.
  if (refs.some(({ revision }, at) => revision !== rows[at]?.revision))
    throw new Refusal(409, '有行刚被同事办过，请刷新后再办')
  return rows
}

/**
 * Returns the answer to keep on the rows. Product decisions have their own form and skip the
 * checks further down.
 */
function checkHandled({ category }: Todo, rows: readonly TodoRow[], body: Rec, today: string) {
  if (category === JST_BOSS_CATEGORY || category === JST_OPS_CATEGORY)
    return whole(
      jstBody(
        category,
        {
          decision: text(body.decision_code),
          skipReason: text(body.skip_reason_code),
          assignedShop: text(body.assigned_shop_code),
          actionCodes: kept(body.action_codes, str),
          linkId: text(body.link_id),
        },
        text(body.result),
      ),
    )
  // One body is applied to all the rows, but what a customer said in a recall is true of that
  // customer alone.
  if (rows.length > 1 && rows.some(({ asks }) => asks.recall))
    throw new Refusal(422, '召回要一个客户一个客户填')
  for (const { rule, asks } of rows) {
    const fields = fieldsFor(FORMS, rule)
    const missing = missingLabels(fields, obj(body.form_values) ?? {})
    if (missing.length > 0) throw new Refusal(422, missingText(missing))
    // A rule with its own form replaces the general questions and the required result. Recalls
    // need no result either, as their own questions cover it.
    if (fields.length === 0) checkAsked(asks, body, today)
    if (fields.length === 0 && !asks.recall && !text(body.result).trim())
      throw new Refusal(422, '请填写这次办理的结果')
  }
  // An empty record and not null, because `answerRows` stores the result and the handler only if
  // there is an answer.
  return {}
}

const LABELS = { handle: '办理', accept: '验收', reject: '退回' } as const
/**
 * A rejected row goes back to `in_progress`, from where `isRowReady` lets it be handled again.
 */
const NEXT = { handle: 'check', accept: 'done', reject: 'in_progress' } as const

/** A task goes as far as its rows have come. */
function settle(todo: Todo) {
  // Ended rows don't hold the task back. One done row and two in `check` put the task in `check`,
  // but if one of the two is still open, it is `in_progress`. A blocked task stays blocked until
  // one of the first two cases applies.
  const open = todo.rows.filter((row) => !isEnded(row))
  if (open.length === 0) {
    todo.status = 'done'
    todo.closedBy = 'accept'
  } else if (open.every(({ status }) => status === 'check')) todo.status = 'check'
  else if (todo.status !== 'blocked') todo.status = 'in_progress'
  todo.checking = todo.status === 'check' ? 'submit' : null
}

export interface RowStep {
  readonly action: RowAction
  readonly by: Colleague
  readonly at: number
  readonly body: Rec
}

/** Changes the rows; whether they may be changed is asked before. */
export function answerRows(todo: Todo, rows: readonly TodoRow[], step: RowStep, today: string) {
  // All checks run before the first row changes, so a refused request leaves every row as it was.
  const { action, by, at, body } = step
  const result = text(body.result).trim()
  if (action === 'reject' && result === '') throw new Refusal(422, '请写明退回原因')
  // Null when accepting or rejecting, which keeps the handler's earlier answer and result on the
  // row. The reason for a rejection goes into the trail instead.
  const answer = action === 'handle' ? checkHandled(todo, rows, body, today) : null
  for (const row of rows) {
    row.revision += 1
    row.status = NEXT[action]
    if (action === 'accept') Object.assign(row, { acceptor: by, acceptedAt: at })
    if (answer) Object.assign(row, { result, answer, handler: by, handledAt: at })
    // What a boss decides needs nobody's acceptance.
    if (answer && todo.category === JST_BOSS_CATEGORY) row.status = 'done'
  }
  // Needs the new states of all the rows, so it follows the loop. The trail gets one entry for the
  // whole batch, such as '办理 3 行'.
  settle(todo)
  writeTrail(todo, action, `${LABELS[action]} ${String(rows.length)} 行`, by, at, { note: result })
}
