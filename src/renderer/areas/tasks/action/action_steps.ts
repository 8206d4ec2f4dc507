/** For each action: the check of the entered fields, and the request to send. */
import { lookup } from '../../../../core/tools/readers'
import type { Rec } from '../../../../core/tools/readers'
import { text } from '../../../../core/tools/shapes'
import type { ApiResult } from '../../../../shared/records'
import type { FieldOf } from '../../../kit/dialogs/form'
import { bodyOf, issueOf, joined, within } from '../shared/body_check'
import type { BodyCheck } from '../shared/body_check'
import type { CardAction } from '../shared/card_rows'
import type { TodoApi } from '../shared/todo_api'
import type { ActionFields, ActionSubject, ShownFields, TaskActionKind } from './action_fields'
import { cardRowBody } from './bodies/card_row_body'
import { clearanceBody } from './bodies/clearance'
import { recallBody } from './bodies/recall'
import { outcomeBody, reasonBody, reportBody } from './bodies/task_bodies'
import { REPORT_EVIDENCE_MAX, REPORT_NOTE_MAX } from './bodies/task_report_limits'

export type ActionRequests = Pick<
  TodoApi,
  | 'claim'
  | 'report'
  | 'submit'
  | 'block'
  | 'resume'
  | 'drop'
  | 'assign'
  | 'approve'
  | 'reject'
  | 'accept'
  | 'reopen'
  | 'syncResolve'
  | 'rowAction'
>

export interface Entered extends ActionSubject {
  readonly fields: ActionFields
  /**
   * Must match the current `fields`, because `extras` checks and sends just the groups that are
   * marked as shown here.
   */
  readonly shownFields: ShownFields
  /**
   * Has to be written like 2025-03-09, since the recall check compares it with the follow-up date
   * as text.
   */
  readonly today: string
}

/**
 * An action in two halves: `check` turns the fields into an issue or a request body, and `send`
 * passes that body on. Some `send` functions read single values from the body by name, so both
 * halves of an entry must use the same keys.
 */
interface Step {
  readonly check: (entered: Entered) => BodyCheck<FieldOf<ActionFields>>
  readonly send: (todos: ActionRequests, id: number, body: Rec) => Promise<ApiResult>
}

/**
 * Checks the additional fields that the task requires, such as the clearance record, from top to
 * bottom.
 */
const extras = ({ fields, shownFields, today }: Entered) =>
  joined(
    ...(shownFields.recall
      ? [within('recall', recallBody(fields.recall, today, shownFields.recall === 'light'))]
      : []),
    ...(shownFields.outcome ? [outcomeBody(fields)] : []),
    ...(shownFields.clearance ? [within('clearance', clearanceBody(fields.clearance))] : []),
  )

/**
 * Both texts may be empty when a task is submitted. The limits apply after trimming, and a note
 * that is too long is reported before the evidence is looked at.
 */
function submission({ fields }: Entered) {
  const note = fields.note.trim()
  const evidence = fields.evidence.trim()
  if (note.length > REPORT_NOTE_MAX) return issueOf('note', `做了什么最多 ${REPORT_NOTE_MAX} 个字`)
  if (evidence.length > REPORT_EVIDENCE_MAX)
    return issueOf('evidence', `凭证最多 ${REPORT_EVIDENCE_MAX} 个字`)
  return bodyOf({ note, evidence })
}

const withNote = ({ fields }: Entered) => bodyOf({ note: fields.note.trim() })
const withoutFields = () => bodyOf({})
const withReason =
  (kind: 'block' | 'drop') =>
  ({ fields: { reason } }: Entered) =>
    within('reason', reasonBody(kind, reason.code, reason.text))

/**
 * The steps for a whole task. `handle` has no entry because it works on rows only.
 */
const TASK_STEPS: Readonly<Partial<Record<TaskActionKind, Step>>> = {
  claim: { check: withoutFields, send: (todos, id) => todos.claim(id) },
  resume: { check: withoutFields, send: (todos, id) => todos.resume(id) },
  reopen: { check: withoutFields, send: (todos, id) => todos.reopen(id) },
  accept: { check: withoutFields, send: (todos, id) => todos.accept(id) },
  report: {
    check: (entered) => joined(extras(entered), reportBody(entered.fields, entered.today)),
    send: (todos, id, body) => todos.report(id, body),
  },
  submit: {
    check: (entered) => joined(extras(entered), submission(entered)),
    send: (todos, id, body) => todos.submit(id, body),
  },
  block: { check: withReason('block'), send: (todos, id, body) => todos.block(id, body) },
  drop: { check: withReason('drop'), send: (todos, id, body) => todos.drop(id, body) },
  assign: {
    // `owner_id` starts as null and stays so until someone is picked, which is why it is compared
    // with null.
    check: ({ fields: { owner_id, note } }) =>
      owner_id === null
        ? issueOf('owner_id', '先选一个负责人')
        : bodyOf({ owner_id, note: note.trim() }),
    send: (todos, id, body) => todos.assign(id, body),
  },
  approve: { check: withNote, send: (todos, id, { note }) => todos.approve(id, text(note)) },
  reject: {
    // A note of only spaces counts as empty. The body calls the note `reason`; this is unrelated
    // to the `reason` field group that `block` and `drop` use.
    check: ({ fields }) =>
      fields.note.trim() === ''
        ? issueOf('note', '请填写退回原因')
        : bodyOf({ reason: fields.note.trim() }),
    send: (todos, id, { reason }) => todos.reject(id, text(reason)),
  },
  'sync-effective': {
    check: withNote,
    // Both sync actions share one request and differ only in the verdict, which is fixed here and
    // not part of the body.
    send: (todos, id, { note }) => todos.syncResolve(id, 'effective', text(note)),
  },
  'sync-rejected': {
    check: withNote,
    send: (todos, id, { note }) => todos.syncResolve(id, 'rejected', text(note)),
  },
}

/**
 * Creates a step for selected rows. `send` needs just the task's id and the action, since
 * `cardRowBody` puts the references to the rows into the body.
 */
const rowStep = (action: CardAction): Step => ({
  check({ task, rows, fields, shownFields, today }) {
    // An empty category becomes null, which `cardRowBody` treats as a task without product
    // follow-up.
    const category = task.cardCategory || null
    // `extras` isn't needed here: `cardRowBody` works out from the rows whether a recall record or
    // an outcome is required. Only the rule form has to be passed in, as the rows don't show it.
    return cardRowBody(rows, action, fields, {
      category,
      today,
      hasRuleForm: shownFields.rule !== null,
    })
  },
  send: (todos, id, body) => todos.rowAction(id, action, body),
})

const ROW_STEPS: Readonly<Partial<Record<TaskActionKind, Step>>> = {
  handle: rowStep('handle'),
  accept: rowStep('accept'),
  reject: rowStep('reject'),
}

export const stepOf = ({ kind, rows }: ActionSubject): Step | undefined =>
  lookup(rows.length > 0 ? ROW_STEPS : TASK_STEPS, kind)
