/** Parses the operation log, and formats it for its screen. */
import { nonBlank, validEntries, list, num, obj, str } from '../../../../core/tools/readers'
import type { Tone } from '../../../kit/status_texts'
import { logEntryOf } from '../shared/log_entry'
import type { LogEntry } from '../shared/log_entry'

export interface OplogPage {
  readonly items: readonly LogEntry[]
  /**
   * The cursor to send as `before` for the next page; null if there are no more pages.
   */
  readonly next: string | null
}

/**
 * Null if there is no list of items, which makes the whole page malformed. Single items that
 * aren't objects are just dropped, so one bad entry doesn't hide the others.
 */
export function oplogPageOf(response: unknown): OplogPage | null {
  const page = obj(response)
  return Array.isArray(page?.items)
    ? { items: validEntries(page.items, obj).map(logEntryOf), next: str(page.next_before) || null }
    : null
}

/** The log's filter options, the user's permissions, and how long entries are kept. */
export interface OplogOptions {
  readonly actions: readonly { readonly value: string; readonly label: string }[]
  readonly canExport: boolean
  /**
   * In days; null if the service gives no number.
   */
  readonly retention: number | null
  readonly coversAll: boolean
}

/**
 * Null only if the response isn't an object. Missing fields get the most cautious value: no
 * actions, no export, unknown retention and not everything covered.
 */
export function oplogOptionsOf(response: unknown): OplogOptions | null {
  const raw = obj(response)
  return (
    raw && {
      actions: list(raw.actions).flatMap((each) => {
        // An option needs both a value and a label; otherwise the empty array makes `flatMap` skip
        // it.
        const [value, label] = [nonBlank(obj(each)?.value), nonBlank(obj(each)?.label)]
        return value && label ? [{ value, label }] : []
      }),
      canExport: raw.can_export === true,
      retention: num(raw.retention_days),
      coversAll: raw.scope === 'all',
    }
  )
}

/**
 * Without roles, an entry is put down to the system if it has no actor, and to a person otherwise.
 * The role filter searches this text, so it can match these words as well.
 */
export const roleText = ({ roles, actor }: LogEntry) => roles || (actor === '' ? '系统' : '人员')
export const resultText = ({ isOk }: LogEntry) => (isOk ? '成功' : '失败')

/**
 * Tested before `CHANGES`, because an action can match both: '撤销授权' contains '撤销' and '授权', and
 * has to be shown as dangerous.
 */
const TAKES_AWAY = /删除|作废|撤销|清空|移除|解绑|驳回/
const CHANGES = /登录|退出|新增|创建|添加|修改|编辑|保存|提交|派单|授权|绑定|导入|导出|下载/
export function actionTone({ action }: LogEntry): Tone {
  if (TAKES_AWAY.test(action)) return 'danger'
  return CHANGES.test(action) ? 'primary' : 'default'
}

/**
 * `people` and `system` add up to `all`, while `failed` overlaps both. Two entries of which one
 * has an actor give 2, 1 and 1.
 */
export const countsOf = (entries: readonly LogEntry[]) => {
  const people = entries.filter(({ actor }) => actor !== '').length
  return {
    all: entries.length,
    people,
    system: entries.length - people,
    failed: entries.filter(({ isOk }) => !isOk).length,
  }
}

/**
 * Leaves out an empty part together with its separator, and uses the fallback only if both are
 * empty.
 */
const placeOf = ({ company, roles }: LogEntry) =>
  [company, roles].filter(Boolean).join(' · ') || '没有公司与角色信息'

/** The fields of a log entry that its drawer shows. */
export const factsOf = (entry: LogEntry, time: string) => [
  { label: '时间', text: time },
  { label: '结果', text: resultText(entry) },
  { label: '操作人', text: entry.actor || '操作人缺数' },
  { label: '所属公司与角色', text: placeOf(entry) },
  { label: '来源', text: entry.source || '来源缺数' },
  { label: '模块', text: entry.module || '模块缺数' },
  { label: '动作', text: entry.action || '动作缺数' },
  { label: '对象', text: entry.target || '没有填对象' },
  { label: '说明', text: entry.summary || '没有说明', wide: true },
  ...(entry.reason ? [{ label: '失败原因', text: entry.reason, wide: true }] : []),
  ...(entry.repeats > 1
    ? [{ label: '重复次数', text: `10 分钟内共 ${entry.repeats} 次`, wide: true }]
    : []),
  ...entry.details.map(({ label, value }) => ({ label, text: value || '没有填写', wide: true })),
]
