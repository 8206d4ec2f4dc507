/** Texts that the task lists (单件任务, 我派出的, 已结束) have in common. */
import { DASH, fmtNum } from '../../../../core/tools/numbers'
import type { SideOption } from '../../../kit/screen/side_list.vue'
import type { StatTile } from '../../../kit/screen/stat_tiles.vue'

export interface ListTexts {
  readonly title: string
  /** The scope, such as 只看我的, shown beside the title. */
  readonly whose: string
  readonly figures: readonly Figure[]
  /** The summary above the list. */
  readonly conclusion: string
  /** Short facts below the summary. */
  readonly facts: readonly string[]
  readonly tiles: readonly StatTile[]
  /** The title of the side list. */
  readonly groupedBy: string
  /** The entries of the side list. */
  readonly groups: readonly SideOption[]
  /** The note below the side list. */
  readonly groupsNote: string
  /** Shown in place of the conclusion while loading. */
  readonly loading: string
  /** Shown in place of rows when there are none. */
  readonly empty: string
  /** Notes below the table. */
  readonly notes: readonly string[]
  /** Explains which data are missing; empty if none are. */
  readonly lacks: string
}

/** A count beside the title. */
export interface Figure {
  readonly label: string
  readonly count: string
  /** Shows the count in red. */
  readonly late?: boolean
}

/** Explains which filters of the top bar apply to these lists. */
export const FILTER_NOTE = '按最新任务状态，不跟付款/发货及对比周期；公司、店铺按顶栏筛选。'
export const MISSING = '缺数'

/** Makes a function that formats counts and shows `missing` for null, never 0. */
export const countFormatter =
  (missing: string) =>
  (count: number | null): string =>
    count === null ? missing : fmtNum(count)
export type CountText = ReturnType<typeof countFormatter>

export const NOTHING_TO_EXPORT = '现在没有可导出的件'
export const exportedText = (count: number) => `已导出当前筛选的 ${count} 件`

/** The overdue count of a group. Shown even while unknown, so that the list doesn't jump later. */
export const overdueCount = (count: number | null): Pick<SideOption, 'second' | 'late'> => ({
  second: `逾期 ${count === null ? DASH : fmtNum(count)}`,
  late: Boolean(count),
})
