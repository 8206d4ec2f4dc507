import type { V2ColumnMeta } from '../answer/ai_answer'

const CHANGE = /^[+-]?(?:\d+|\d{1,3}(?:,\d{3})+)(?:\.\d+)?%?$/

/** Whether the change in a table cell is good or bad; null if it is neither. */
export function tableCellTone(cell: string, meta: V2ColumnMeta | null | undefined) {
  if (!meta?.direction || meta.valueKind !== 'change') return null
  const text = cell
    .trim()
    .replace('−', '-')
    .replace('％', '%')
    .replace(/\s*个百分点$/, '')
  const change = CHANGE.test(text) ? Number(text.replace(/[,%]/g, '')) : 0
  if (change === 0) return null
  return change > 0 === (meta.direction === 'higher_better') ? 'good' : 'bad'
}
