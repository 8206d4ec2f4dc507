import type { Member } from './member_week'

/** How many plan items a subordinate has. `total` is null if the items haven't loaded. */
export interface MemberRow {
  readonly member: Member
  readonly total: number | null
  readonly late: number
}

export const planned = ({ total }: MemberRow): string => (total === null ? '取不到' : `${total} 项`)

/** Keeps the summary short; the side list has all names. */
const MOST_NAMES = 5

/** The sentence above the table: how much was planned, and who has overdue items. */
export function weekSummary(
  rows: readonly MemberRow[],
  rate: number | null,
  isPartial: boolean,
  week = '本周',
): string {
  if (rows.length === 0) return '当前身份没有可看的下属计划。'
  const total = rows.reduce((sum, row) => sum + (row.total ?? 0), 0)
  const late = rows.filter((row) => row.late > 0)
  const lateTotal = late.reduce((sum, row) => sum + row.late, 0)
  const written = rate === null ? '暂时没有这项数据' : ` ${rate}%`
  const names = late
    .slice(0, MOST_NAMES)
    .map((row) => `${row.member.name} ${row.late} 项`)
    .join('、')
  const others = late.length > MOST_NAMES ? `等 ${late.length} 位` : ''
  const fine = isPartial ? '有的下属没取到。' : '都按计划在办。'
  const plans = `${rows.length} 位下属${week}共有 ${total} 项计划，早计划填写率${written}`
  return `${plans}；逾期 ${lateTotal} 项，${names ? `${names}${others} 要先问一句。` : fine}`
}
