/**
 * Tasks that are overdue, stuck or waiting for a recheck (待回查), and the stage at which each person
 * is stuck.
 */
import type { BoardItem, DubanBoard, PersonRow } from '../supervision/board'

const ALERTS = ['overdue', 'stuck', 'recheck']

export interface AlertItem extends BoardItem {
  /** Unique within the list, unlike the id. */
  readonly key: string
}

/**
 * Tasks that need attention, the longest overdue first. A task that is both overdue and stuck is
 * listed and counted twice.
 */
export const alertsOf = (board: DubanBoard | null): AlertItem[] =>
  (board?.focus ?? [])
    .filter(({ key }) => ALERTS.includes(key))
    .flatMap(({ key, items }) => items.map((item) => ({ ...item, key: `${key}:${item.id}` })))
    .sort(
      (a, b) =>
        b.overdueDays - a.overdueDays || Number(b.overdue) - Number(a.overdue) || a.id - b.id,
    )

export const listNameOf = ({ module }: BoardItem) => module.trim() || '未标清单'

/** Explains where to find the tasks that don't fit into the panel. */
export function restText(rest: readonly BoardItem[]): string {
  const free = rest.filter(({ owner }) => owner === null).length
  const taken = rest.length - free
  const held = taken > 0 ? `还有 ${taken} 行，在「按人」里点「看任务」` : ''
  return [held, free > 0 ? `${free} 行没人负责，在「任务分配」里` : ''].filter(Boolean).join('；')
}

export const NOT_STUCK = '没有卡住'

export function stopOf(board: DubanBoard | null, { id }: PersonRow): string {
  const items = (board?.focus ?? []).flatMap((group) => group.items)
  const own = items.filter(({ owner }) => owner?.id === id)
  if (own.some(({ status }) => status === 'blocked')) return '有卡住的'
  const [worst] = own.sort((a, b) => b.overdueDays - a.overdueDays || a.id - b.id)
  return worst ? worst.stageLabel || '环节暂时没有' : NOT_STUCK
}
