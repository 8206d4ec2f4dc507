/** What can be entered for an action, and what each action asks for. */
import { kept, str } from '../../../../../core/tools/readers'
import { text } from '../../../../../core/tools/shapes'
import { recallTriggers } from '../card_row_body'
import type { CardRow } from '../card_rows'
import { emptyClearance } from '../clearance'
import { JST_BOSS_CATEGORY, JST_OPS_CATEGORY } from '../product_follow'
import { emptyRecall, isLightRecall } from '../recall'
import type { RuleForm, RuleFormValues } from '../rule_forms'
import type { TodoTask } from '../task'
import { REPORT_NOTE_MAX } from '../task_report_limits'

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

/** What an action is about. */
export interface ActionSubject {
  readonly kind: TaskActionKind
  readonly task: TodoTask
  /** Of a task that is split into rows, those that are handled, accepted or sent back. */
  readonly rows: readonly CardRow[]
}

/**
 * Named as the checks name them. What an earlier answer on the row says stands there already.
 */
export const startFields = ({ rows: [row] }: ActionSubject, prefill: string) => ({
  note: prefill,
  evidence: '',
  acted_on: '',
  partial: false,
  reason: { code: '', text: '' },
  owner_id: null as number | null,
  outcome_code: '',
  outcome_note: '',
  promise_date: '',
  decision: text(row?.decision_code),
  skipReason: text(row?.skip_reason_code),
  assignedShop: text(row?.assigned_shop_code),
  actionCodes: kept(row?.action_codes, str),
  linkId: text(row?.link_id),
  recall: emptyRecall(),
  clearance: emptyClearance(),
  rule: {} as RuleFormValues,
})
export type ActionFields = ReturnType<typeof startFields>

export interface NoteField {
  readonly label: string
  readonly placeholder: string
  readonly required: boolean
  readonly max: number
}

/** Which fields are shown. What isn't shown is neither checked nor sent. */
export interface Asked {
  readonly note: NoteField | null
  readonly recall: 'full' | 'light' | null
  readonly outcome: boolean
  readonly clearance: boolean
  /** Who decides on a product, or says what they did about it. */
  readonly product: 'boss' | 'operator' | null
  readonly rule: RuleForm | null
}

const WHAT_WAS_DONE = '做了什么、改成了什么，写清结果'

const note = (label: string, required = false, placeholder = label, max = 1000): NoteField => ({
  label,
  placeholder,
  required,
  max,
})

const NOTES: Readonly<Partial<Record<TaskActionKind, NoteField>>> = {
  report: note('做了什么', true, WHAT_WAS_DONE, REPORT_NOTE_MAX),
  handle: note('做了什么', true, WHAT_WAS_DONE),
  submit: note('做了什么，写清结果（可省）'),
  reject: note('退回原因', true),
  approve: note('批准留言（选填）'),
  assign: note('留言（选填）'),
}

const BOSS_NOTE = note('补充说明（选填）', false, WHAT_WAS_DONE)

const isTrue = (value: unknown) => value === true

export function askedOf(
  { kind, task, rows }: ActionSubject,
  { partial }: Pick<ActionFields, 'partial'>,
  rule: RuleForm | null,
): Asked {
  const reports = kind === 'report' || kind === 'submit' || kind === 'handle'
  const category = kind === 'handle' ? task.card_category : null
  const triggers =
    rows.length > 0 ? recallTriggers(rows) : isTrue(task.need_recall) ? [task.recall_trigger] : []
  const recalls = reports && triggers.length > 0
  const outcomes = rows.length > 0 ? rows : [task]
  const isBoss = category === JST_BOSS_CATEGORY
  return {
    note: rule ? null : isBoss ? BOSS_NOTE : (NOTES[kind] ?? null),
    recall: recalls ? (isLightRecall(triggers) ? 'light' : 'full') : null,
    outcome: reports && !recalls && !rule && outcomes.some((each) => isTrue(each.need_outcome)),
    clearance:
      rows.length === 0 &&
      isTrue(task.need_clearance) &&
      (kind === 'submit' || (kind === 'report' && !partial)),
    product: isBoss ? 'boss' : category === JST_OPS_CATEGORY ? 'operator' : null,
    rule,
  }
}
