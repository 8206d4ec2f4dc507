/** Checks for administrators that count problems, such as shops without an owner. */
import { companyShortName } from '../../../../core/companies'
import { formatTime } from '../../../../core/tools/days'
import { DASH, fmtNum } from '../../../../core/tools/numbers'
import { itemsOf, nonBlank } from '../../../../core/tools/readers'
import type { Rec } from '../../../../core/tools/readers'
import type { Fact } from '../../../kit/fact_list.vue'
import type { Tone } from '../../../kit/status_texts'
import { reasonText, sourceText } from '../../manage/shared/held_back'
import type { OwnerGaps } from './owner_gaps'

export interface ProblemCount {
  readonly title: string
  readonly note?: string
  /**
   * Null means that the number is unknown, whereas 0 is the result of a finished check.
   */
  readonly count: number | null
  readonly state: string
  readonly tone?: Tone
  /** Why the details can't be opened; empty if they can. */
  readonly disabledReason?: string | null
  readonly facts: readonly Fact[]
}

const fact = (label: string, text: string): Fact => ({ label, text, wide: true })

/**
 * Builds one line from up to four parts. A missing source, reason or time gets a text in its
 * place, but a missing company is null and the filter drops it, so such a line has three parts.
 */
function detailLine(row: Rec): string {
  const source = nonBlank(row.source_code ?? row.source)
  const company = nonBlank(row.company_id)
  const reason = nonBlank(row.reason)
  const createdAt = nonBlank(row.created_at)
  return [
    source === null ? '来源暂未提供' : sourceText(source),
    company && companyShortName(company),
    reason === null ? '原因暂未提供' : reasonText({ reason }),
    createdAt === null ? '时间暂未提供' : formatTime(createdAt),
  ]
    .filter(Boolean)
    .join(' · ')
}

/**
 * A line for each held-back reminder. Incomplete records count, too, as those reminders were also
 * not delivered. Only 投递隔离 needs complete records, to release the reminders.
 */
export const heldBackLinesOf = (response: unknown): readonly string[] | null =>
  itemsOf(response)?.map(detailLine) ?? null

/**
 * An empty array is shown as 无隔离 with the tone of a success. Callers must therefore keep the null
 * that heldBackLinesOf returns for an unreadable response apart from an empty list.
 */
export function deliveryRow(lines: readonly string[]): ProblemCount {
  const title = '当前载入的隔离消息'
  return {
    title,
    note: '尚未释放的隔离记录',
    count: lines.length,
    ...(lines.length > 0
      ? { state: '需核对', tone: 'warning' }
      : { state: '无隔离', tone: 'success' }),
    facts: [
      fact('检查项', title),
      fact('数量', String(lines.length)),
      fact('说明', lines.join('\n') || '当前没有未释放的隔离消息'),
    ],
  }
}

const NOTHING = '当前没有可查看的数据'
/**
 * A row for a check without data: the null count and the dash keep it from looking like a result
 * of 0.
 */
const later = (title: string) => ({
  title,
  count: null,
  state: DASH,
  disabledReason: NOTHING,
  facts: [],
})

/**
 * Testing `shops` alone is enough, as ownerGapsOf sets both counts to null together. The state 已检查
 * only says that the check was completed: 6 shops without an owner get it just as 0 do.
 */
export function accountRows({ shops, waiting }: OwnerGaps): readonly ProblemCount[] {
  const title = '没有负责人的店铺'
  return [
    {
      title,
      count: shops,
      ...(shops === null
        ? { state: '检查尚未完成', tone: 'warning', disabledReason: NOTHING }
        : { state: '已检查', tone: 'success' }),
      facts: [
        fact('检查项', title),
        fact(title, fmtNum(shops)),
        fact('近 7 天因此待分配', fmtNum(waiting)),
      ],
    },
    later('停用人员对账差异'),
    later('绘图额度待核对'),
  ]
}
