/** The fields of the action dialog, and which of them are shown for each action. */
import { lookup } from '../../../../core/tools/readers'
import type { RuleForm, RuleFormValues } from '../rule_forms/rule_forms'
import type { CardRow } from '../shared/card_rows'
import { JST_BOSS_CATEGORY, JST_OPS_CATEGORY } from '../shared/product_follow'
import type { Task } from '../shared/task'
import { recallTriggers } from './bodies/card_row_body'
import { emptyClearance } from './bodies/clearance'
import { emptyRecall, isLightRecall } from './bodies/recall'
import { emptyOutcome, emptyReport } from './bodies/task_bodies'
import { REPORT_NOTE_MAX } from './bodies/task_report_limits'

export type TaskActionKind =
  | 'claim'
  | 'report'
  | 'submit'
  | 'block'
  | 'drop'
  | 'assign'
  | 'approve'
  | 'reject'
  | 'accept'
  | 'resume'
  | 'reopen'
  | 'sync-effective'
  | 'sync-rejected'
  | 'handle'

/** An action, with the task and rows that it concerns. */
export interface ActionSubject {
  readonly kind: TaskActionKind
  readonly task: Task
  /** The rows to handle, accept or reject. Empty if the action concerns the whole task. */
  readonly rows: readonly CardRow[]
}

/**
 * The initial values of all fields. Earlier entries for the first row are filled in. The names
 * match the forms in `bodies/`.
 */
export const startFields = ({ rows: [row] }: ActionSubject, prefill: string) => ({
  ...emptyReport(),
  note: prefill,
  reason: { code: '', text: '' },
  owner_id: null as number | null,
  ...emptyOutcome(),
  decision_code: row?.decisionCode ?? '',
  skip_reason_code: row?.skipReasonCode ?? '',
  assigned_shop_code: row?.assignedShopCode ?? '',
  action_codes: [...(row?.actionCodes ?? [])],
  link_id: row?.linkId ?? '',
  recall: emptyRecall(),
  clearance: emptyClearance(),
  rule: {} as RuleFormValues,
})
export type ActionFields = ReturnType<typeof startFields>

export interface NoteField {
  readonly label: string
  readonly placeholder?: string
  readonly max: number
}

/** The fields to show. A group that is hidden, such as `recall`, is neither checked nor sent. */
export interface ShownFields {
  readonly note: NoteField | null
  readonly evidence: boolean
  readonly recall: 'full' | 'light' | null
  readonly outcome: boolean
  readonly clearance: boolean
  /** Product follow-up: a boss decides, an operator reports the actions taken. */
  readonly product: 'boss' | 'operator' | null
  readonly rule: RuleForm | null
}

const NOTE_MAX = 1000
const WHAT_WAS_DONE = '做了什么、改成了什么，写清结果'

const NOTES: Readonly<Partial<Record<TaskActionKind, NoteField>>> = {
  report: { label: '做了什么（必填）', placeholder: WHAT_WAS_DONE, max: REPORT_NOTE_MAX },
  handle: { label: '做了什么（必填）', placeholder: WHAT_WAS_DONE, max: NOTE_MAX },
  submit: { label: '做了什么，写清结果（可省）', max: NOTE_MAX },
  reject: { label: '退回原因（必填）', max: NOTE_MAX },
  approve: { label: '批准留言（选填）', max: NOTE_MAX },
  assign: { label: '留言（选填）', max: NOTE_MAX },
}
/** Optional note for actions whose other fields contain the answer. */
const OPTIONAL_NOTE: NoteField = {
  label: '补充说明（选填）',
  placeholder: WHAT_WAS_DONE,
  max: NOTE_MAX,
}

const PRODUCTS = { [JST_BOSS_CATEGORY]: 'boss', [JST_OPS_CATEGORY]: 'operator' } as const

export function shownFieldsOf(
  { kind, task, rows }: ActionSubject,
  { partial }: Pick<ActionFields, 'partial'>,
  rule: RuleForm | null,
): ShownFields {
  const hasRows = rows.length > 0
  const handles = kind === 'handle'
  const reportsWork = handles || kind === 'report' || kind === 'submit'
  const subjects = hasRows ? rows : [task]
  const triggers = recallTriggers(subjects)
  const recalls = reportsWork && triggers.length > 0
  const product = (handles && !recalls && lookup(PRODUCTS, task.cardCategory)) || null
  const isNoteOptional = product === 'boss' || (handles && recalls)
  return {
    note: rule ? null : isNoteOptional ? OPTIONAL_NOTE : (NOTES[kind] ?? null),
    evidence: reportsWork && !handles,
    recall: recalls ? (isLightRecall(triggers) ? 'light' : 'full') : null,
    outcome: reportsWork && !recalls && !rule && subjects.some(({ needOutcome }) => needOutcome),
    clearance:
      !hasRows && task.needClearance && (kind === 'submit' || (kind === 'report' && !partial)),
    product,
    rule,
  }
}
