/** The rows of today's operation log. A missing person, action, object or result gets a text. */
import { nonBlank, itemsOf, lookup } from '../../../../core/tools/readers'
import { logEntryOf } from '../../manage/shared/log_entry'
import type { LogEntry } from '../../manage/shared/log_entry'

export type LogRow = Pick<
  LogEntry,
  'id' | 'time' | 'actor' | 'roles' | 'action' | 'target' | 'result' | 'human' | 'failed'
>

const RESULT_WORDS = { ok: '成功', failed: '失败' }

/**
 * The replaced fields must follow the spread to win over the entry's own. An unknown `human` is
 * null, not false, so such an entry without an actor isn't attributed to 系统. A result that
 * RESULT_WORDS lacks stays as it is unless blank.
 */
const logRowOf = (entry: LogEntry): LogRow => ({
  ...entry,
  actor: nonBlank(entry.actor) ?? (entry.human === false ? '系统' : '操作人暂未提供'),
  action: nonBlank(entry.action) ?? '操作暂未提供',
  target: nonBlank(entry.target) ?? '未填写对象',
  result: lookup(RESULT_WORDS, entry.result) ?? nonBlank(entry.result) ?? '结果暂未提供',
})

export const logRowsOf = (response: unknown): LogRow[] | null =>
  itemsOf(response)?.map(logEntryOf).map(logRowOf) ?? null
