/** The rechecks of an ended task, with their verdicts and figures as texts. */
import { validEntries, list, num, obj } from '../../../../core/tools/readers'
import { text } from '../../../../core/tools/shapes'
import { evidenceText } from './evidence_text'

export interface RecheckItem {
  readonly day: number | null
  readonly date: string
  /** The verdict, or 待回查 until the recheck has taken place. */
  readonly state: string
  readonly metric: string
  readonly before: string
  readonly after: string
  readonly note: string
  readonly source: string
  readonly judgedAt: string
}

export const recheckItemsOf = (nodes: unknown): RecheckItem[] =>
  validEntries(nodes, (raw) => {
    const node = obj(raw)
    return (
      node && {
        day: num(node.recheck_day) ?? num(node.day),
        date: text(node.due_date),
        state: text(node.verdict_label) || text(node.verdict) || '待回查',
        metric: text(node.metric_key),
        before: evidenceText(node.before_value),
        after: evidenceText(node.after_value),
        note: text(node.verdict_text),
        source: text(node.source),
        judgedAt: text(node.judged_at),
      }
    )
  })

/** Whether a row's key stands for a whole shop. */
export const isShopKey = (key: string) => key.startsWith('shop:')

const isOfRow = (node: unknown, keys: readonly string[]) => {
  const own = obj(node)?.row_key
  return own === null || own === undefined || own === '' || keys.some((key) => key === own)
}

/**
 * The rechecks of the row with these keys, and those of the whole task. A shop's key selects the
 * rechecks of all rows.
 */
export const recheckItemsForRow = (nodes: unknown, keys: readonly string[]): RecheckItem[] =>
  keys.length === 0
    ? []
    : recheckItemsOf(list(nodes).filter((node) => keys.some(isShopKey) || isOfRow(node, keys)))
