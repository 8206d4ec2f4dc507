/** Reminders that were held back because they couldn't be delivered. */
import { DAY_MS, instantOf } from '../../../../core/tools/days'
import { allEntries, nonBlank, idOf, lookup } from '../../../../core/tools/readers'
import { from, shape } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'
import { NOT_GIVEN } from './manage_texts'

const heldBackOf = shape(
  { id: idOf, source: from('source_code', nonBlank), createdAt: nonBlank },
  { companyId: nonBlank, reason: nonBlank },
)
export type HeldBack = Accepted<typeof heldBackOf>

export const heldBackListOf = (response: unknown): readonly HeldBack[] | null =>
  allEntries(response, heldBackOf)

const SOURCES: Readonly<Record<string, string>> = {
  plan: '工作计划',
  feedback: '反馈',
  hub: '提醒中心',
  ai: 'AI 助手',
  fenxi: '经营分析',
  dingdan: '订单上传',
  local: '本机',
  preview: '预览演示',
}
export const sourceText = (code: string, unknown = '其他系统'): string =>
  lookup(SOURCES, code) ?? unknown

/** Matches reasons written for developers, which are replaced by a general text. */
const TECHNICAL = /[a-z_]{3}|接口|后端|字段|映射|开关|中台|中转/i

export function reasonText({ reason }: Pick<HeldBack, 'reason'>): string {
  if (reason === null) return '隔离原因暂未提供'
  return TECHNICAL.test(reason) ? '暂时无法送达，请核实收件人和公司' : reason
}

/** Describes a held-back reminder in one line. */
export const heldBackLine = (row: HeldBack, companyText: (id: string) => string): string =>
  [sourceText(row.source), row.companyId && companyText(row.companyId), reasonText(row)]
    .filter(Boolean)
    .join(' · ')

/** How long the reminder has been held back. */
export function heldText({ createdAt }: HeldBack, now: number): string {
  const at = instantOf(createdAt)
  if (at === null || at > now) return NOT_GIVEN
  const days = Math.floor((now - at) / DAY_MS)
  return days === 0 ? '不足一天' : `${String(days)} 天`
}
