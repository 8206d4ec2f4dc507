/** Parses usage totals: pages, features and active people per day. */
import { fmtNum } from '../../../../core/tools/numbers'
import { nonBlank, validEntries, num, obj, str } from '../../../../core/tools/readers'
import type { Rec } from '../../../../core/tools/readers'
import { shape, text } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'

export interface UsageRow {
  readonly label: string
  readonly system: string
  readonly count: number | null
  readonly people: number | null
  /** Length of the bar, in percent of the longest one. */
  readonly bar: number
  /** The row's part of the sum of all counts, such as 12%. */
  readonly share: string
}

const sumOf = (counts: readonly (number | null)[]) =>
  counts.reduce<number>((sum, count) => sum + (count ?? 0), 0)

function rowsOf(value: unknown): readonly UsageRow[] {
  const records = validEntries(value, obj)
  const counts = records.map(({ count }) => num(count))
  const most = Math.max(0, ...counts.map((count) => count ?? 0))
  const all = sumOf(counts)
  return records
    .map((raw) => rowOf(raw, most, all))
    .sort((a, b) => (b.count ?? -1) - (a.count ?? -1))
}

function rowOf(raw: Rec, most: number, all: number): UsageRow {
  const label = nonBlank(raw.label) ?? '页面名称缺数'
  const count = num(raw.count)
  const shareOf = (total: number) =>
    `${total === 0 ? 0 : Math.round(((count ?? 0) / total) * 100)}%`
  return {
    label,
    system: nonBlank(raw.sys) ?? (label.includes('经营分析') ? '经营分析' : 'OA'),
    count,
    people: num(raw.people),
    bar: most > 0 ? Math.round(((count ?? 0) / most) * 1000) / 10 : 0,
    share: count === null ? '缺数' : shareOf(all),
  }
}

const dayOf = shape({}, { day: text, people: num })
export type UsageDay = Accepted<typeof dayOf>

export interface Usage {
  readonly pages: readonly UsageRow[]
  readonly features: readonly UsageRow[]
  readonly days: readonly UsageDay[]
  readonly coversAll: boolean
  /** For how many days records are kept. */
  readonly retention: number | null
  readonly activePeople: number | null
}

export function usageOf(response: unknown): Usage | null {
  const raw = obj(response)
  if (![raw?.pages, raw?.actions, raw?.daily_active].every(Array.isArray) || raw === null)
    return null
  return {
    pages: rowsOf(raw.pages),
    features: rowsOf(raw.actions),
    days: validEntries(raw.daily_active, dayOf),
    coversAll: str(raw.scope) === 'all',
    retention: num(raw.retention_days),
    activePeople: num(raw.active_people),
  }
}

export const countText = (count: number | null) => (count === null ? '缺数' : fmtNum(count))

/** The sum of all counts; null if one is missing. */
export const totalOf = (rows: readonly UsageRow[]): number | null => {
  const counts = rows.map(({ count }) => count)
  return counts.includes(null) ? null : sumOf(counts)
}

/** The last part of a page's name, such as its tab. */
export const shortLabel = ({ label }: UsageRow) => label.split(' · ').at(-1) || label

/** Lists the totals that are missing. */
export function lacksOf({ pages, features, activePeople }: Usage): string {
  const missing = [
    totalOf(pages) === null && '页面进入记录',
    totalOf(features) === null && '功能使用记录',
    activePeople === null && '活跃人数',
  ].filter(Boolean)
  return missing.length > 0 ? `暂时没有这项数据：${missing.join('、')}。` : ''
}
