/** What a list of tasks says about itself. */
import { DASH, fmtNum } from '../../../../core/tools/numbers'
import type { SideOption } from '../../../kit/screen/side_list.vue'
import type { StatTile } from '../../../kit/screen/stat_tiles.vue'

export interface ListTexts {
  readonly title: string
  /** Whose tasks these are, and how many of each kind. */
  readonly whose: string
  readonly figures: readonly Figure[]
  /** What to make of the list, and facts about it. */
  readonly conclusion: string
  readonly facts: readonly string[]
  readonly tiles: readonly StatTile[]
  /** By what the groups are made, and what is in none of them. */
  readonly groupedBy: string
  readonly groups: readonly SideOption[]
  readonly groupsNote: string
  /** What stands in place of the conclusion while there are no tasks yet, and of rows without any. */
  readonly loading: string
  readonly empty: string
  /** What the rows cover, and what the service doesn't tell of them. */
  readonly notes: readonly string[]
  readonly lacks: string
}

/** A count in the sentence beside the title. */
export interface Figure {
  readonly label: string
  readonly count: string
  readonly late?: boolean
}

/** What the switches of the top bar mean to these lists. */
export const LATEST_STATE = '按最新任务状态，不跟付款/发货及对比周期；公司、店铺按顶栏筛选。'
export const MISSING = '缺数'

/** Counts in words; one that is missing is no zero. */
export const countWith =
  (missing: string) =>
  (count: number | null): string =>
    count === null ? missing : fmtNum(count)
export type CountText = ReturnType<typeof countWith>

export const NOTHING_TO_EXPORT = '现在没有可导出的件'
export const exportedText = (count: number) => `已导出当前筛选的 ${count} 件`

/** The second figure of a group. It is there without any, too: a line that came later would move the rest. */
export const lateIn = (count: number | null): Pick<SideOption, 'second' | 'late'> => ({
  second: `逾期 ${count === null ? DASH : fmtNum(count)}`,
  late: Boolean(count),
})
