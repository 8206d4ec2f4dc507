/** The drawer's lists, each with its rows or with what stands in their place. */
import { openOverdue, openToday } from './items'
import type { TodayState } from './model'
import { reminderRows } from './reminders'

export type List<Row> =
  | { readonly kind: 'rows'; readonly rows: readonly Row[] }
  | { readonly kind: 'waiting' | 'empty' | 'failed'; readonly text: string }

const OVERDUE_SHOWN = 5

function listOf<Row>(
  name: string,
  rows: readonly Row[] | null,
  error: string | null,
  empty: string,
): List<Row> {
  if (error !== null) return { kind: 'failed', text: `${name}没取到：${error}` }
  if (rows === null) return { kind: 'waiting', text: `正在取${name}…` }
  return rows.length === 0 ? { kind: 'empty', text: empty } : { kind: 'rows', rows }
}

/** `unreadCount` is how many reminders the inbox holds, of whatever source. */
export function listsOf(state: TodayState, unreadCount: number) {
  const overdue = state.overdueItems && openOverdue(state.overdueItems)
  const unread = state.unread && reminderRows(state.unread)
  const lists = {
    overdue: listOf(
      '逾期事项',
      overdue && overdue.slice(0, OVERDUE_SHOWN),
      // One piece of the year may fail while the others bring something to deal with.
      state.overdueItems?.length ? null : state.overdueError,
      '没有过期没办完的日程',
    ),
    today: listOf(
      '今日待办',
      state.todayItems && openToday(state.todayItems),
      state.todoError,
      '今天没有日程。要安排事情，到「工作规划」点「新增提醒」',
    ),
    unread: listOf(
      '未读提醒',
      unread,
      state.unreadError,
      unreadCount > 0 ? '' : '没有未读提醒，新提醒到了会出现在这里',
    ),
  }
  const kinds = new Set(Object.values(lists).map(({ kind }) => kind))
  return {
    ...lists,
    overdueCount: overdue?.length ?? 0,
    /** Whether there are more than the drawer shows. */
    moreOverdue: (overdue?.length ?? 0) > OVERDUE_SHOWN,
    moreUnread: unread !== null && unreadCount > unread.length,
    /** What stands in the place of all lists, when it is the same. */
    all: kinds.size === 1 ? lists.today.kind : null,
  }
}
