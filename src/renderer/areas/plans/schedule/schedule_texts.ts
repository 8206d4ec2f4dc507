/** Texts of the schedule. An unknown count is never shown as 0. */
import { DASH } from '../../../../core/tools/numbers'
import type { SideOption } from '../../../kit/screen/side_list.vue'
import type { StatTile } from '../../../kit/screen/stat_tiles.vue'
import { LANES, laneTasks } from './lanes'
import type { Lane } from './lanes'
import type { Schedule } from './schedule_model'

/**
 * Heading of the `late` option, which `laneOptions` places after the four ordinary lanes, so that
 * it also stands above `yearLate` when that lane is listed.
 */
const BACKLOG = '要补的'

/**
 * `yearLate` is listed if it has items, if its load failed or if it is the open lane. Without the
 * last case, the open lane would vanish from the list as soon as its last item was dealt with.
 */
export function laneOptions({ loadOf, lists, goals, state }: Schedule): SideOption[] {
  const lanes: Lane[] = ['today', 'tomorrow', 'week', 'goals', 'late']
  const hasYearLate = lists.overdue.length > 0 || loadOf.yearLate.state.kind === 'failed'
  if (hasYearLate || state.lane === 'yearLate') lanes.push('yearLate')
  return lanes.map((lane) => {
    const { data, kind } = loadOf[lane].state
    // Goals are not part of `lists`, so their number comes from `goals`. The length is 0 as long
    // as nothing has loaded, which is why `count` checks `data` first.
    const { length } = lane === 'goals' ? goals : laneTasks(lane, lists)
    const isLate = lane === 'late' || lane === 'yearLate'
    return {
      value: lane,
      label: LANES[lane],
      count: data === null ? (kind === 'failed' ? '取不到' : DASH) : length,
      ...(isLate && length > 0 && { late: true }),
      ...(lane === 'late' && { heading: BACKLOG }),
    }
  })
}

/** The number of items for today and tomorrow, plus this week's overdue ones. */
export function dueText({ loads, lists, late }: Schedule): string {
  // Goals must have loaded as well, although the sum leaves them out. With 3 items today, 1
  // tomorrow and 2 late ones, the text is "6 项".
  const { today, tomorrow, week, goals } = loads
  return [today, tomorrow, week, goals].some(({ state }) => state.data === null)
    ? DASH
    : `${lists.today.length + lists.tomorrow.length + late.length} 项`
}

export function planTiles({ loads, lists, late, todayPending, done }: Schedule): StatTile[] {
  // The count comes from lists that are also empty before loading, so each tile needs the load
  // that its own count depends on: the week's for late items, today's for the others. The label
  // doubles as the key and must be unique.
  const tile = (label: string, { state }: { state: { data: unknown } }, count: number) => ({
    key: label,
    label,
    value: state.data === null ? null : String(count),
    unit: '项',
  })
  const { today, week } = loads
  return [
    {
      ...tile('本周逾期', week, late.length),
      note: '先改期或标完成',
      ...(late.length > 0 && { tone: 'danger' as const }),
    },
    { ...tile('待办', today, todayPending.length), note: '办完标完成' },
    { ...tile('今天的日程', today, lists.today.length), note: '按本人安排' },
    { ...tile('已完成', today, done), note: '不移到别的日期' },
  ]
}

/**
 * Without today's data there is a text only during loading. With 5 items today, 2 of them done and
 * 3 open, and none late, it reads "今天 5 项日程：已完成 2 项、待办 3 项；本周逾期 0 项。"
 */
export function daySummary({ loads, lists, late, todayPending, done }: Schedule): string {
  const { today, week } = loads
  if (today.state.data === null) return today.state.kind === 'loading' ? '正在取今天的日程。' : ''
  // Ends in the middle of the sentence, because the week loads separately: the returns below
  // complete it with the number of late items or with the reason why there is none.
  const day = `今天 ${lists.today.length} 项日程：已完成 ${done} 项、待办 ${todayPending.length} 项；本周逾期`
  if (week.state.data === null)
    return `${day}${week.state.kind === 'failed' ? '暂时取不到' : '正在取'}。`
  const first = late[0] ? `（${late[0].title}）要先改期或标完成` : ''
  return `${day} ${late.length} 项${first}。`
}

/**
 * `failedBeside` looks up a name here for each load that it checks, so a load added there needs an
 * entry here.
 */
const NAMES = { today: '今天的日程', tomorrow: '明天的日程', goals: '目标' } as const

/**
 * Failed lists to report above the screen. The list that is shown and the week's calendar report
 * their own failures.
 */
export const failedBeside = ({ loads, load }: Schedule) =>
  (['today', 'tomorrow', 'goals'] as const)
    .map((key) => ({ load: loads[key], text: `${NAMES[key]}：${loads[key].state.text}` }))
    .filter((each) => each.load.state.text && each.load !== load)

const EMPTY: Readonly<Record<Lane, string>> = {
  today: '今天还没有安排；点右上角新建日程。',
  tomorrow: '明天还没有安排；可以提前安排。',
  week: '这一周还没有安排。',
  late: '本周没有逾期日程。',
  yearLate: '近一年没有逾期日程。',
  goals: '',
}
export function emptyText({ state, lists }: Schedule): string {
  // The open lane has to be empty for this text to make sense: items left in `lists.week` are then
  // taken to be the overdue ones, which the user finds in another lane.
  const moved = lists.week.length
  return state.lane === 'week' && moved > 0
    ? `本周还有 ${moved} 项已逾期，在上方「本周逾期」里。`
    : EMPTY[state.lane]
}
