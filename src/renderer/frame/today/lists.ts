/** The lists in the today drawer, each with its rows or a text in their place. */
import type { LoadState } from '../../base/model_kit/load'
import { openOverdue, openToday } from './items'
import type { PlanItem } from './items'
import type { Today } from './model'
import { reminderRows } from './reminders'

export interface List<Row> {
  readonly kind: 'rows' | 'waiting' | 'empty' | 'failed'
  readonly rows: readonly Row[]
  /** Shown in place of the rows. */
  readonly text: string
  /** Shown above the rows. */
  readonly failure: string
  readonly busy: boolean
}

const OVERDUE_SHOWN = 5

function listOf<Row>(
  name: string,
  { kind, text, busy }: LoadState<unknown>,
  rows: readonly Row[],
  empty: string,
): List<Row> {
  const failure = text && `${name}没取到：${text}`
  const list = { rows, failure, busy }
  if (rows.length > 0) return { ...list, kind: 'rows', text: '' }
  if (kind === 'loading') return { ...list, kind: 'waiting', text: `正在取${name}…` }
  return failure ? { ...list, kind: 'failed', text: '' } : { ...list, kind: 'empty', text: empty }
}

/** `unreadCount` is the number of unread messages in the inbox, from all sources. */
export function listsOf(today: Today, unreadCount: number) {
  const due = openToday(today.due.state.data ?? [])
  const overdue = openOverdue(today.overdue.state.data ?? [])
  const unread = reminderRows(today.unread.state.data?.items ?? [])
  const lists = {
    overdue: listOf(
      '逾期事项',
      today.overdue.state,
      overdue.slice(0, OVERDUE_SHOWN),
      '没有过期没办完的日程',
    ),
    due: listOf(
      '今日待办',
      today.due.state,
      due,
      '今天没有日程。要安排事情，到「工作计划」点「新建日程」',
    ),
    unread: listOf(
      '未读提醒',
      today.unread.state,
      unread,
      unreadCount > 0 ? '' : '没有未读提醒，新提醒到了会出现在这里',
    ),
  }
  const countOpen = (items: readonly PlanItem[]) =>
    items.filter(({ id }) => !today.ticks.isDone(id)).length
  const kinds = new Set(Object.values(lists).map(({ kind }) => kind))
  return {
    ...lists,
    dueCount: countOpen(due),
    overdueCount: countOpen(overdue),
    /** Whether there are more overdue items than the drawer shows. */
    moreOverdue: overdue.length > OVERDUE_SHOWN,
    moreUnread: today.unread.state.data !== null && unreadCount > unread.length,
    /** The `kind` of all three lists if it is the same, or else null. */
    all: kinds.size === 1 ? lists.due.kind : null,
  }
}
