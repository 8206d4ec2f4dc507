/** Texts and filter fields of the 单件任务 screen. */
import { fmtNum } from '../../../../core/tools/numbers'
import type { TdRole } from '../../../base/roles'
import type { SideOption } from '../../../kit/screen/side_list.vue'
import type { StatTile } from '../../../kit/screen/stat_tiles.vue'
import type { FilterField } from '../../../kit/table/filter_fields'
import type { Task } from '../shared/task'
import { countFormatter, overdueCount, FILTER_NOTE } from '../task_list/list_texts'
import type { CountText, Figure, ListTexts } from '../task_list/list_texts'
import { changedOn, countsOf, SOURCES } from './single_tasks'
import type { TaskCounts } from './single_tasks'

const choice = (value: string, label: string) => ({ value, label })

/**
 * The keys must be those of NO_FILTER, because filterTasks compares each exact field with the
 * task's property of the same name. An option with the value '' switches its filter off. For
 * `due`, filterTasks tests just whether the value is empty, so `overdue` itself is compared with
 * nothing.
 */
export const FILTERS: readonly FilterField[] = [
  {
    key: 'status',
    label: '状态',
    kind: 'select',
    options: [
      choice('', '全部状态'),
      choice('open', '待接单'),
      choice('in_progress', '进行中'),
      choice('check', '待验收'),
      choice('blocked', '阻塞'),
    ],
  },
  {
    key: 'urgency',
    label: '紧急程度',
    kind: 'select',
    options: [choice('', '紧急程度'), choice('urgent', '紧急'), choice('normal', '普通')],
  },
  {
    key: 'tier',
    label: '任务档位',
    kind: 'choice',
    options: [
      choice('', '全部'),
      choice('must', '必办'),
      choice('week', '本周'),
      choice('info', '知会'),
    ],
  },
  { key: 'source', label: '来源', kind: 'select', options: [choice('', '全部来源'), ...SOURCES] },
  {
    key: 'due',
    label: '期限',
    kind: 'select',
    options: [choice('', '全部期限'), choice('overdue', '只看已逾期')],
  },
  { key: 'keyword', label: '搜索', kind: 'search', hint: '搜对象、店铺、负责人或任务号' },
]

/**
 * The last text is the fallback: it is returned for null as well as for a role that none of the
 * tests match.
 */
function introOf(role: TdRole | null, widestScope: string): string {
  if (role === 'operator') return '分给你的一件事都在这一张表里：接单、回报、提交都在行里。'
  if (role === 'boss')
    return `${widestScope}的单件任务：老板手工派的、AI 执行单和 AI 助手转成的单件都在这。`
  if (role === 'hq') return `${widestScope}的单件任务：点开一行看依据、为什么和办理。`
  return '平台管理员只看自己经手的单件任务；要看经营内容用只读视角切换。'
}

/**
 * The numbers need not add up to the total. Blocked tasks are left out of this sentence, and an
 * overdue or urgent task is also counted under its status: a single open, overdue task gives 共 1,
 * 待接 1 and 逾期 1.
 */
function conclusionOf(counts: TaskCounts): string {
  const n = (key: keyof TaskCounts) => fmtNum(counts[key])
  return `共 ${n('all')} 件单件任务：待接 ${n('open')} 件、进行中 ${n('in_progress')} 件、待验收 ${n('check')} 件；逾期 ${n('overdue')} 件要今天催，紧急 ${n('urgent')} 件先办。`
}

const figuresOf = (counts: TaskCounts): Figure[] => [
  { label: '待接', count: fmtNum(counts.open) },
  { label: '进行中', count: fmtNum(counts.in_progress) },
  { label: '待验收', count: fmtNum(counts.check) },
  { label: '阻塞', count: fmtNum(counts.blocked) },
  { label: '逾期', count: fmtNum(counts.overdue), late: counts.overdue > 0 },
  { label: '紧急', count: fmtNum(counts.urgent) },
]

/**
 * Until the tasks have loaded, `counts` is null and so is each tile's value. A loaded count of 0
 * is still formatted, because the check is on the object and not on the number.
 */
function tilesOf(counts: TaskCounts | null): StatTile[] {
  const tile = (key: keyof TaskCounts, label: string, note: string) => ({
    key,
    label,
    value: counts && fmtNum(counts[key]),
    unit: '件',
    note,
  })
  const late = tile('overdue', '已逾期', '超了期限还没办完 · 置顶催办')
  return [
    tile('open', '待接单', '派出去还没人接 · 今天要接'),
    tile('in_progress', '进行中', '接了还在办 · 按期限盯'),
    tile('check', '待验收', '员工说办完了 · 去验收'),
    counts && counts.overdue > 0 ? { ...late, tone: 'danger' } : late,
  ]
}

/**
 * Tallies in one pass. Each task counts twice, under '' for the whole list and under its own
 * source: two `oa` tasks, one of them overdue, and one `chat` task give '' 3 with 1 overdue, `oa`
 * 2 with 1, and `chat` 1 with 0. A task whose source isn't in SOURCES shows up in the first entry
 * alone.
 */
function groupsOf(tasks: readonly Task[] | null, countText: CountText): SideOption[] {
  const counts = new Map<unknown, { all: number; late: number }>()
  const add = (source: unknown, { overdue }: Task) => {
    const { all, late } = counts.get(source) ?? { all: 0, late: 0 }
    counts.set(source, { all: all + 1, late: late + (overdue ? 1 : 0) })
  }
  for (const task of tasks ?? []) {
    add('', task)
    add(task.source, task)
  }

  return [choice('', '全部单件任务'), ...SOURCES].map(({ value, label }) => {
    const { all, late } = counts.get(value) ?? { all: 0, late: 0 }
    // `tasks && all` stays null until the tasks have loaded, so the entry shows the missing text
    // and not 0. A loaded but empty list does show 0.
    return { value, label, count: countText(tasks && all), ...overdueCount(tasks && late) }
  })
}

export interface SingleView {
  /** All single tasks; null until they have loaded. */
  readonly tasks: readonly Task[] | null
  /** The filtered tasks. */
  readonly rows: readonly Task[]
  readonly role: TdRole | null
  /** The chosen scope, such as 只看我的. */
  readonly whose: string
  /** The widest scope that a manager can choose, such as 全集团. */
  readonly widestScope: string
  /** Shown in place of missing counts. */
  readonly missing: string
}

export function singleTexts(view: SingleView): ListTexts {
  const { tasks, rows, role, whose, widestScope, missing } = view
  // Counted over all single tasks and not over `rows`, so filters change just the first fact,
  // while figures, tiles and groups stay as they are.
  const counts = tasks && countsOf(tasks)
  const countText = countFormatter(missing)
  return {
    title: '单件任务',
    whose,
    figures: counts ? figuresOf(counts) : [],
    conclusion: counts ? conclusionOf(counts) : '',
    facts: [
      `共 ${countText(tasks && rows.length)} 件；任务更新截至 ${changedOn(tasks ?? []) ?? missing}`,
      introOf(role, widestScope),
    ],
    tiles: tilesOf(counts),
    groupedBy: '按来源分组',
    groups: groupsOf(tasks, countText),
    groupsNote: '单件任务不挂在清单下；办完或验收后进「已结束与回查结果」。',
    loading: '正在取单件任务',
    empty: '当前筛选下没有单件任务',
    notes: ['单件任务办完进「已结束与回查结果」，不在清单里算', FILTER_NOTE],
    lacks: '',
  }
}
