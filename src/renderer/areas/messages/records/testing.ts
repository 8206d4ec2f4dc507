/**
 * For tests and the benchmark: `sent` returns a reminder as the service sends it, `shown` a parsed
 * reminder, and `folded` a page of the inbox.
 */
import type { Rec } from '../../../../core/tools/readers'
import { msgOf } from './message'
import type { Msg } from './message'

export const sent = (id: number, fields: Rec = {}): Rec => ({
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

export const shown = (id: number, fields?: Rec) => msgOf(sent(id, fields)) as Msg

export const folded = (
  items: readonly unknown[],
  more: Readonly<Record<string, unknown>> = {},
) => ({
  items,
  unread_count: 0,
  next_offset: null,
  total: items.length,
  ...more,
})
