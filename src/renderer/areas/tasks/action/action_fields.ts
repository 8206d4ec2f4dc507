/** What can be entered for an action, and what each action asks for. */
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

/** What an action is about. */
export interface ActionSubject {
  readonly kind: TaskActionKind
  readonly task: Task
  /** Of a task that is split into rows, those that are handled, accepted or sent back. */
  readonly rows: readonly CardRow[]
}

/** Named as the checks name them. What was answered on the row before stands there already. */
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

/** Which fields are shown. What isn't shown is neither checked nor sent. */
export interface Asked {
  readonly note: NoteField | null
  readonly evidence: boolean
  readonly recall: 'full' | 'light' | null
  readonly outcome: boolean
  readonly clearance: boolean
  /** Who decides on a product, or says what they did about it. */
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
/** Where the other fields say it all. */
const MORE_WORDS: NoteField = {
  label: '补充说明（选填）',
  placeholder: WHAT_WAS_DONE,
  max: NOTE_MAX,
}

const PRODUCTS = { [JST_BOSS_CATEGORY]: 'boss', [JST_OPS_CATEGORY]: 'operator' } as const

export function askedOf(
  { kind, task, rows }: ActionSubject,
  { partial }: Pick<ActionFields, 'partial'>,
  rule: RuleForm | null,
): Asked {
  const hasRows = rows.length > 0
  const handles = kind === 'handle'
  const tells = handles || kind === 'report' || kind === 'submit'
  const asking = hasRows ? rows : [task]
  const triggers = recallTriggers(asking)
  const recalls = tells && triggers.length > 0
  const product = (handles && !recalls && lookup(PRODUCTS, task.cardCategory)) || null
  const isSaid = product === 'boss' || (handles && recalls)
  return {
    note: rule ? null : isSaid ? MORE_WORDS : (NOTES[kind] ?? null),
    evidence: tells && !handles,
    recall: recalls ? (isLightRecall(triggers) ? 'light' : 'full') : null,
    outcome: tells && !recalls && !rule && asking.some(({ needOutcome }) => needOutcome),
    clearance:
      !hasRows && task.needClearance && (kind === 'submit' || (kind === 'report' && !partial)),
    product,
    rule,
  }
}
