/** Parses the service's public settings and their history. */
import { fmtNum } from '../../../../core/tools/numbers'
import { nonBlank, validEntries, num, obj, lookup, str } from '../../../../core/tools/readers'
import type { Rec } from '../../../../core/tools/readers'

export interface ConfigItem {
  readonly label: string
  readonly value: string
  readonly source: string | null
  readonly at: string | null
}

export interface ConfigChange {
  readonly at: string | null
  /**
   * Position in the parsed history, counted from 1.
   */
  readonly entry: number
  readonly who: string
  readonly summary: string
}

export interface Config {
  readonly items: readonly ConfigItem[]
  readonly changes: readonly ConfigChange[]
}

export const MISSING = '缺数'
export const SWITCHED_OFF = '已关闭'
export const SWITCHED_ON = '已开启'

/** Everyday names for settings that the service labels in technical terms. */
const LABELS: Readonly<Record<string, string>> = {
  规则登记与版本只读代理: '规则版本记录',
  分析系统催办写入口: '分析系统催办',
  计划关联任务与清单行: '计划关联任务',
  班次与交接记录: '班次交接记录',
  晚上总结的明天跟进: '晚总结的次日跟进',
  反馈四类分类: '反馈分类',
  反馈官方回复: '官方答复',
  '待办反馈 AI 三样与抽样复核': '待办反馈检查',
  待办任务证据与诊断包: '待办任务证据',
  待办回查节点: '待办回查',
}
/**
 * Replacements run in list order, each on the result of the one before, and each replaces every
 * occurrence.
 */
type Swaps = readonly (readonly [from: string, to: string])[]
const LABEL_PARTS: Swaps = [
  ['写入口', ''],
  ['只读代理', '只读'],
  ['诊断包', ''],
  ['抽样复核', '抽查'],
  ['回查节点', '回查'],
  ['四类分类', '分类'],
  ['AI 三样', 'AI 检查'],
  ['与清单行', ''],
  ['的明天跟进', '次日跟进'],
  ['登记与版本', '版本记录'],
]
/**
 * The longer '服务启动，以下配置与上次不同：' must stay ahead of its own ending, '以下配置与上次不同：'. In the other order
 * '服务启动，' would be left in front of the new text.
 */
const SUMMARY_PARTS: Swaps = [
  ['服务首次启动，记录了当前配置', '第一次记录当时的配置'],
  ['服务启动，以下配置与上次不同：', '配置有变化：'],
  ['以下配置与上次不同：', '配置有变化：'],
  ['由开启改为关闭', '从已开启改为已关闭'],
  ['由关闭改为开启', '从已关闭改为已开启'],
  ['主题清单（同类合成一份多维表）', '主题清单合并'],
]
const reworded = (text: string, parts: Swaps) =>
  parts.reduce((now, [from, to]) => now.replaceAll(from, to), text)

export function labelOf(raw: unknown): string {
  const label = str(raw)?.trim() ?? ''
  // A full name in `LABELS` wins over rewording by parts. '订单写入口' isn't listed and becomes '订单',
  // while '写入口' is reduced to nothing and falls back to '配置项'.
  return lookup(LABELS, label) ?? (reworded(label, LABEL_PARTS).trim() || '配置项')
}
/**
 * Label parts are applied as well, because a summary can quote the technical names of settings. A
 * blank summary gets the general text.
 */
export const summaryOf = (raw: unknown): string =>
  reworded(str(raw)?.trim() || '配置有变化', [...SUMMARY_PARTS, ...LABEL_PARTS])

const SWITCHES: Readonly<Record<string, string>> = {
  开启: SWITCHED_ON,
  启用: SWITCHED_ON,
  开: SWITCHED_ON,
  关闭: SWITCHED_OFF,
  停用: SWITCHED_OFF,
  关: SWITCHED_OFF,
}
export function valueOf(raw: unknown): string {
  if (typeof raw === 'boolean') return raw ? SWITCHED_ON : SWITCHED_OFF
  // Numbers are formatted, so 1234.5 becomes '1,234.5'. Text is looked up without trimming: '关闭'
  // becomes '已关闭', but ' 关闭' with a leading space stays as it is.
  const text = num(raw) === null ? nonBlank(raw) : fmtNum(raw)
  return text === null ? MISSING : (lookup(SWITCHES, text) ?? text)
}

/**
 * The alternatives are joined with `||` instead of `??`, so an empty string also moves on to the
 * next field and finally to null.
 */
const itemOf = (raw: Rec): ConfigItem => ({
  label: labelOf(raw.label),
  value: valueOf(raw.value),
  source: str(raw.source) || str(raw.from) || null,
  at: str(raw.at) || str(raw.updated_at) || str(raw.changed_at) || null,
})

/**
 * The parameter `at` is the index passed by `map`, unlike the field `at`, which is the time of the
 * change.
 */
const changeOf = (raw: Rec, at: number): ConfigChange => ({
  at: str(raw.at) || null,
  entry: at + 1,
  who: str(raw.who) || str(raw.actor_name) || str(raw.changed_by) || '暂未提供',
  summary: summaryOf(raw.summary),
})

/**
 * Both lists must be arrays, even if empty. `{ items: [] }` without a history gives null, which
 * the load treats as a malformed response.
 */
export function configOf(response: unknown): Config | null {
  const raw = obj(response)
  if (!Array.isArray(raw?.items) || !Array.isArray(raw.history)) return null
  return {
    items: validEntries(raw.items, obj).map(itemOf),
    changes: validEntries(raw.history, obj).map(changeOf),
  }
}
