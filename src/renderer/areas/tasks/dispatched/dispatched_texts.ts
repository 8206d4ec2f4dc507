/** Texts and filter fields of the 我派出的 screen. */
import { fmtNum } from '../../../../core/tools/numbers'
import type { SideOption } from '../../../kit/screen/side_list.vue'
import type { StatTile } from '../../../kit/screen/stat_tiles.vue'
import type { FilterField } from '../../../kit/table/filter_fields'
import { countFormatter, overdueCount, FILTER_NOTE, MISSING } from '../task_list/list_texts'
import type { CountText, ListTexts } from '../task_list/list_texts'
import { CLOSED } from './dispatched'
import type { Progress } from './dispatched'

/**
 * The keys are the fields that filterTasks reads, and the empty status equals the one in
 * NO_FILTER. Blocked tasks can be picked on their own here, although their stage 进行中 mixes them
 * with those in progress.
 */
export const FILTERS: readonly FilterField[] = [
  {
    key: 'status',
    label: '状态',
    kind: 'select',
    options: [
      { value: '', label: '全部状态' },
      { value: 'open', label: '待接单' },
      { value: 'in_progress', label: '进行中' },
      { value: 'check', label: '待验收' },
      { value: 'blocked', label: '阻塞' },
    ],
  },
  { key: 'keyword', label: '搜索', kind: 'search', hint: '搜对象、公司或负责人' },
]

/**
 * The total is written as a first stage, so it gets its texts in the same way as the others. For
 * 已闭环 the spread of false adds nothing, so that entry has no overdue text at all.
 */
const groupsOf = ({ all, overdue, stages }: Progress, countText: CountText): SideOption[] =>
  [{ key: 'all', label: '我派出未结束', count: all, overdue }, ...stages].map((stage) => ({
    value: stage.key,
    label: stage.label,
    count: countText(stage.count),
    ...(stage.key !== CLOSED && overdueCount(stage.overdue)),
  }))

const tilesOf = (stages: Progress['stages'], missing: string): StatTile[] =>
  stages.map(({ key, label, hint, count, overdue }) => {
    // Zero is a known number and reads 逾期 0 件; only null reads 逾期缺数.
    const late = overdue === null ? '逾期缺数' : `逾期 ${fmtNum(overdue)} 件`
    // Empty while the list is loading: `missing` is "…" then.
    const lacks = missing === MISSING ? '已结束数缺数' : ''
    // A tile without a count has no overdue text either. Empty parts are dropped before joining,
    // so while loading the note is just the hint, without a leading dot. With 3 tasks and an
    // unknown overdue count it reads 逾期缺数 · 没人接要改派.
    return {
      key,
      label,
      value: count === null ? null : fmtNum(count),
      unit: '件',
      note: [count === null ? lacks : late, hint].filter(Boolean).join(' · '),
    }
  })

export interface DispatchedView {
  readonly progress: Progress
  readonly isHeadOffice: boolean
  readonly widestScope: string
  readonly missing: string
  readonly stage: string
  readonly isFiltered: boolean
  /** Whether the user can open the 已结束与回查结果 screen. */
  readonly canOpenEnded: boolean
}

function emptyText({ stage, isFiltered, isHeadOffice, widestScope }: DispatchedView): string {
  // Must come before the filter check: choosing this stage also sets isFiltered, and the general
  // text would hide where the ended tasks are.
  if (stage === CLOSED) return '已闭环的单在「已结束与回查结果」里看'
  if (isFiltered) return '当前筛选下没有你派出的事'
  // Head office reads 集团 instead of a leading 全集团 in this sentence; other scopes stay as they are.
  return isHeadOffice
    ? `${widestScope.replace(/^全集团/, '集团')}里没有你派出的单`
    : `${widestScope}没有派出的单`
}

export function dispatchedTexts(view: DispatchedView): ListTexts {
  const { isHeadOffice, widestScope, canOpenEnded } = view
  const countText = countFormatter(view.missing)
  const { all, overdue } = view.progress
  // Taken out before tiles and groups are built, so that both lose the stage together.
  const stages = view.progress.stages.filter(({ key }) => canOpenEnded || key !== CLOSED)
  // The stages asked for below are never the one filtered out. A missing count becomes null and
  // shows the missing text instead of 0.
  const countIn = (stage: string) =>
    countText(stages.find(({ key }) => key === stage)?.count ?? null)
  // Used in the figures and in the conclusion, so both always agree. The figure is marked late
  // only above 0, and an unknown count isn't marked.
  const late = countText(overdue)
  return {
    title: '我派出的',
    whose: widestScope,
    figures: [
      { label: '未结束', count: countText(all) },
      { label: '进行中', count: countIn('doing') },
      { label: '待验收', count: countIn('check') },
      { label: '逾期', count: late, late: (overdue ?? 0) > 0 },
    ],
    conclusion: `我派出去还没结束的 ${countText(all)} 件：还有 ${countIn('wait')} 件没人接，逾期 ${late} 件；今天先把逾期和等了 3 天以上的催一遍，没人接的考虑改派。`,
    facts: [],
    tiles: tilesOf(stages, view.missing),
    groupedBy: '按办到哪一步分',
    groups: groupsOf({ all, overdue, stages }, countText),
    groupsNote: `只列还没结束的事${canOpenEnded ? '；办完和回查结果在「已结束与回查结果」里看' : ''}。负责人自己接的单不会出现在这里。`,
    loading: '正在取我派出的清单',
    empty: emptyText(view),
    notes: [
      isHeadOffice
        ? `${widestScope}里你派给别人的事：谁在办、卡在哪、该催谁，都在这一张清单里。`
        : `你派给${widestScope}同事的事：谁在办、卡在哪、该催谁，都在这一张清单里。`,
      '催办会记到这件任务的时间线上',
      FILTER_NOTE,
    ],
    lacks: canOpenEnded
      ? '缺什么：已结束的派出单数量；原因：这些单已经结束，不在这一页的清单里，去「已结束与回查结果」里看。'
      : '',
  }
}
