/** Sample reminders for tests and the benchmark. */
import type { Rec } from '../../../../core/tools/readers'
import { msgOf } from './message'
import type { Msg } from './message'

/** A reminder as the service sends it. */
export const rawReminder = (id: number, fields: Rec = {}): Rec => ({
  id,
  category: 'order_late',
  title: `提醒 ${id}`,
  body: '正文',
  level: 'normal',
  company_id: 'SH03',
  company_name: '素岩',
  created_at: '2026-03-02T08:30:00+08:00',
  read_at: null,
  done_at: null,
  group: 'order',
  audience: 'ops',
  domain: 'order',
  link: '',
  ...fields,
})

/**
 * `msgOf` returns null for a record whose id it can't read, and the cast hides that, so `fields`
 * must keep a usable id.
 */
export const reminder = (id: number, fields?: Rec) => msgOf(rawReminder(id, fields)) as Msg

/**
 * `more` is spread last, so a test can replace `total`, even with undefined to imitate a page that
 * lacks it.
 */
export const inboxPage = (
  items: readonly unknown[],
  more: Readonly<Record<string, unknown>> = {},
) => ({
  items,
  unread_count: 0,
  next_offset: null,
  total: items.length,
  ...more,
})
