/** The service's automatic check of a task's result. */
import { validEntries, num, obj } from '../../../../core/tools/readers'
import type { Rec } from '../../../../core/tools/readers'
import { text } from '../../../../core/tools/shapes'

export interface ProgramCheck {
  /** False if the service sent no check for the task; the other fields are then empty. */
  readonly known: boolean
  readonly ready: boolean
  readonly state: string
  readonly label: string
  readonly detail: string
}

/**
 * Shared by all records without a check, so the texts are empty strings and callers need no null
 * checks.
 */
const UNKNOWN: ProgramCheck = { known: false, ready: false, state: '', label: '', detail: '' }
const MISSING = '暂时没有'

const valueText = (value: unknown) => (num(value) === null ? MISSING : String(value))

/**
 * Takes the first snapshot whose check_value is a number, else simply the first, whose missing
 * value then reads 暂时没有. Without snapshots the detail is empty. A check from 3 to 5 of 销售额 reads
 * 销售额：3 → 5.
 */
function detailOf(snapshots: unknown): string {
  const all = validEntries(snapshots, obj)
  const shown = all.find(({ check_value }) => num(check_value) !== null) ?? all[0]
  if (!shown) return ''
  const metric = text(shown.metric_label) || text(shown.metric) || '核对指标'
  return `${metric}：${valueText(shown.before_value)} → ${valueText(shown.check_value)}`
}

export function checkProgramOf(record: Rec): ProgramCheck {
  // The presence of a key decides, not its value: { check_state: null } is a known check labelled
  // 还没核对.
  const isKnown = ['check_state', 'check_ready', 'check_snapshots'].some((key) => key in record)
  if (!isKnown) return UNKNOWN
  // Only a literal true counts as ready.
  const ready = record.check_ready === true
  return {
    known: true,
    ready,
    state: text(record.check_state),
    label: text(record.check_state_label) || (ready ? '程序已核对' : '还没核对'),
    detail: detailOf(record.check_snapshots),
  }
}
