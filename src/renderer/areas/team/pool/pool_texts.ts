/** Texts of the screen with unassigned tasks. */
import { dateOnly } from '../../../../core/tools/days'
import type { SideOption } from '../../../kit/screen/side_list.vue'
import type { StatTile } from '../../../kit/screen/stat_tiles.vue'
import type { FilterField } from '../../../kit/table/filter_fields'
import type { PoolTask } from '../supervision/board'
import {
  countText,
  maxWaitOf,
  NO_SHOP,
  OFFLINE,
  overDaysOf,
  waitDaysOf,
} from '../supervision/team_texts'
import type { ShopGroup } from '../supervision/team_texts'

/** Tasks that have waited at least this many days are highlighted. */
export const LONG_WAIT = 3

export const listText = ({ module }: PoolTask) => module || '未标清单'
export const dueText = ({ dueDate }: PoolTask) => dateOnly(dueDate) || '未设期限'
/**
 * A wait of 0 days is a known value and gives "0 天"; just null falls back to the placeholder.
 */
export function waitText({ createdAt }: PoolTask, today: string): string {
  const days = waitDaysOf(createdAt, today)
  return days === null ? '暂时没有' : `${days} 天`
}

/**
 * Returns an object to spread into an option, so that an unknown wait leaves `second` out
 * altogether.
 */
const waitLine = (days: number | null) => (days === null ? {} : { second: `最久等 ${days} 天` })

/**
 * The first option's empty value is the one that `filterTasks` reads as all shops. Its total is
 * shown even if the list was cut off, because it isn't tied to `isComplete`; the groups' counts
 * and waits come from the loaded rows and then become null.
 */
export const shopOptions = (
  groups: readonly ShopGroup[],
  total: number | null,
  maxWait: number | null,
  isComplete: boolean,
): SideOption[] => [
  {
    value: '',
    label: '全部店铺',
    line: `${countText(total)} 行`,
    ...waitLine(isComplete ? maxWait : null),
  },
  ...groups.map(({ key, label, count, maxWait: longest }) => ({
    value: key,
    label,
    line: `${countText(isComplete ? count : null)} 行`,
    ...waitLine(isComplete ? longest : null),
  })),
]

/**
 * Without such a group the count is 0, which makes the callers leave out their extra phrase.
 */
const offlineIn = (groups: readonly ShopGroup[]) =>
  groups.find(({ key }) => key === OFFLINE)?.count ?? 0
/**
 * The groups for offline orders and for tasks without a shop are no shops, so they don't count
 * here.
 */
const shopsIn = (groups: readonly ShopGroup[]) =>
  groups.filter(({ key }) => key !== OFFLINE && key !== NO_SHOP).length

/**
 * With two shops and an offline group of 4 tasks, this says "涉及 2 家店，另有线下代发与其他 4 条".
 */
export function poolSentence(groups: readonly ShopGroup[]): string {
  const offline = offlineIn(groups)
  const others = offline > 0 ? `，另有线下代发与其他 ${offline} 条` : ''
  return `先派等得最久的店铺；涉及 ${shopsIn(groups)} 家店${others}。`
}

export interface PoolFigures {
  readonly tasks: readonly PoolTask[]
  readonly groups: readonly ShopGroup[]
  readonly total: number | null
  readonly today: string
  /** If false, figures counted from the rows are shown as unknown. */
  readonly isComplete: boolean
}

export function poolTiles({ tasks, groups, total, today, isComplete }: PoolFigures): StatTile[] {
  // Compares with null rather than testing for truth, so that a complete list with a count of 0
  // shows "0" and not unknown.
  const known = (count: number | null) => (isComplete && count !== null ? String(count) : null)
  const offline = offlineIn(groups)
  // The tile's warning tone depends on this number alone: late rows among those loaded are enough
  // for it, even while the figure itself is shown as unknown.
  const late = overDaysOf(tasks, today, LONG_WAIT)
  return [
    {
      key: 'all',
      label: '待分配行',
      value: total === null ? null : String(total),
      unit: '行',
      note: '没人负责的行 · 今天派完',
    },
    {
      key: 'shops',
      label: '涉及店铺',
      value: known(shopsIn(groups)),
      unit: '家',
      note: `${isComplete && offline > 0 ? `另有线下代发与其他 ${offline} 条` : '整店派最快'} · 按店铺筛`,
    },
    {
      key: 'late',
      label: `等 ${LONG_WAIT} 天以上`,
      value: known(late),
      unit: '行',
      note: '再没人接会变逾期 · 先派这些',
      ...(late > 0 && { tone: 'warning' as const }),
    },
    {
      key: 'longest',
      label: '最久等待',
      value: known(maxWaitOf(tasks, today)),
      unit: '天',
      note: '从进清单那天算 · 越久越难办',
    },
  ]
}

/**
 * The lists on offer are those of the given tasks, each once and in order of first appearance.
 * Empty names are dropped because the empty value already stands for all lists.
 */
export const poolFields = (tasks: readonly PoolTask[]): readonly FilterField[] => [
  { key: 'keyword', label: '搜对象、店铺或清单', kind: 'search', hint: '搜对象、店铺或清单' },
  {
    key: 'list',
    label: '清单',
    kind: 'select',
    options: [
      { value: '', label: '全部清单' },
      ...[...new Set(tasks.map(({ module }) => module))]
        .filter(Boolean)
        .map((name) => ({ value: name, label: name })),
    ],
  },
]
