/** The ranking of people from one or more companies. */
import { compareChinese } from '../../../../core/tools/collation'
import { groupBy } from '../../../../core/tools/group_by'
import { failureText, MALFORMED, NOT_OPEN } from '../shared/manage_texts'
import type { RankRow } from './team_records'

const SAME = ['name', 'completed', 'overdue', 'onTime', 'feedback', 'sampleEnough'] as const

/**
 * Lists people who work for several companies only once, with the rank in their first company. Null
 * if the companies report different figures for a person.
 */
export function withoutRepeats(rows: readonly RankRow[]): readonly RankRow[] | null {
  const people = [...groupBy(rows, ({ id }) => id).values()]
  const agree = people.every(([first, ...others]) =>
    others.every((other) => SAME.every((key) => other[key] === first[key])),
  )
  return agree ? people.map(([first]) => first) : null
}

export const RANK_ORDERS = [
  { value: 'completed', label: '按办件量' },
  { value: 'onTime', label: '按及时率' },
  { value: 'feedback', label: '按填写率' },
] as const
export type RankOrder = (typeof RANK_ORDERS)[number]['value']

/** The highest values first, people without a value last. */
export const ranked = <Row extends RankRow>(
  rows: readonly Row[],
  order: RankOrder,
): readonly Row[] =>
  rows.toSorted(
    (a, b) => (b[order] ?? -1) - (a[order] ?? -1) || compareChinese(a.name, b.name) || a.id - b.id,
  )

export const rateTone = (rate: number) => (rate >= 90 ? 'good' : rate >= 80 ? 'warn' : 'bad')

const DENIED = failureText({ status: 403 })

/** Combines several failure messages into one. */
export function reasonOf(texts: readonly string[]): string {
  const all = (text: string) => texts.every((each) => each === text)
  if (texts.length === 0) return ''
  if (texts.includes(MALFORMED)) return '数据服务暂时不可用'
  if (all(DENIED)) return DENIED
  if (all(NOT_OPEN)) return NOT_OPEN
  return texts.includes(DENIED) ? '部分统计没有权限查看' : '统计暂时无法读取'
}
