/*
 * Keeps each person's goals in memory, with the milestones nested inside their goal. Sample goals
 * and goals from requests are built by the same two functions and take their ids from one counter.
 * The routes find a goal in the viewer's own store, then a milestone within that goal, and change
 * them in place. Progress is set only on the goal itself: completing a milestone doesn't raise it.
 */
import { addDays } from '../../../../src/core/tools/days'
import { nonBlank, int, str } from '../../../../src/core/tools/readers'
import type { Rec } from '../../../../src/core/tools/readers'
import { createPerViewer, personKey } from '../../calls'
import type { Call, Viewer } from '../../calls'
import { notFound, Refusal } from '../../router'
import type { Routes } from '../../router'
import { dayOf, DAY, stamp } from '../../time'

interface Milestone {
  readonly id: number
  readonly title: string
  readonly description: string
  readonly target_date: string | null
  status: 'pending' | 'completed'
  completed_at: string | null
}

interface Goal {
  readonly id: number
  readonly title: string
  readonly description: string
  readonly category: string
  readonly priority: string
  /**
   * The statistics count only 'active' and 'completed'; a goal with another status is in neither
   * number.
   */
  status: string
  target_date: string | null
  progress: number
  completed_at: string | null
  /**
   * Only the reference is fixed. The routes add and remove milestones in this same array.
   */
  readonly milestones: Milestone[]
}

/**
 * `day` counts from today: -20 is 20 days ago, and null means no target date.
 */
type Step = readonly [title: string, day: number | null, isDone?: true]
/**
 * `fields` uses the names of a request body, because samples are built like requests. Any number
 * of steps may follow it, even none.
 */
type Sample = readonly [title: string, progress: number, day: number, fields: Rec, ...Step[]]

const SAMPLES: readonly Sample[] = [
  [
    '把退款率降到 3% 以下',
    60,
    24,
    { priority: 'high', description: '上月 4.6%，多半是尺寸不符和破损。先改详情页，再换包装。' },
    ['列出退款最多的 20 个款', -20, true],
    ['改完这 20 个款的尺寸说明', -6, true],
    ['和仓库定易碎品的新包装', -1],
    ['新包装试发两周，看破损率', 13],
    ['把做法写进上新清单', 24],
  ],
  [
    '新增 30 位代发客户',
    35,
    51,
    { description: '按月均 10 位算。' },
    ['整理沉默客户名单', -9, true],
    ['给前 50 位打电话', 5],
    ['做一份代发价目表', 8],
    ['30 位都下过第一单', 51],
  ],
  [
    '保温杯类目月销 20 万',
    80,
    31,
    {},
    ['主图全部换新', -12, true],
    ['报上元旦活动', -3, true],
    ['补足 3 款主推的库存', 2],
  ],
  ['学会看投放报表', 10, 80, { category: 'learning', priority: 'low' }],
]

const titleOf = (body: Rec) => {
  const title = nonBlank(body.title)?.trim()
  if (!title) throw new Refusal(422, '写一个标题')
  return title
}

/**
 * Rounds to one decimal: 60, 35, 80 and 10 have the mean 46.25, which becomes 46.3. An empty list
 * gives null, as dividing by zero would give NaN.
 */
const mean = (numbers: readonly number[]) =>
  numbers.length === 0
    ? null
    : Math.round((numbers.reduce((sum, each) => sum + each, 0) / numbers.length) * 10) / 10

/** Routes for personal goals and their milestones. Each person starts with sample goals. */
export function createPlanGoalRoutes(now: () => number): Routes<Call> {
  // Shared by the goals and milestones of all people, so no two of them have the same id.
  // Milestones of a sample are built before their goal: if nothing was created earlier, the five
  // of the first sample get 501 to 505 and the goal gets 506.
  let lastId = 500
  const nextId = () => (lastId += 1)

  // Only samples pass `isDone`; their completion is dated two days before now.
  const milestone = (title: string, target_date: string | null, isDone = false): Milestone => ({
    id: nextId(),
    title,
    description: '',
    target_date,
    status: isDone ? 'completed' : 'pending',
    completed_at: isDone ? stamp(now() - 2 * DAY) : null,
  })

  // Builds a goal from loosely typed fields. `titleOf` refuses a blank title before the goal can
  // reach a store.
  const goal = (body: Rec, progress = 0, milestones: Milestone[] = []): Goal => ({
    id: nextId(),
    title: titleOf(body),
    description: str(body.description) ?? '',
    category: str(body.category) ?? 'work',
    priority: str(body.priority) ?? 'medium',
    status: 'active',
    target_date: str(body.target_date),
    progress,
    completed_at: null,
    milestones,
  })

  const storeOf = createPerViewer((viewer) => {
    const inDays = (days: number | null) => (days === null ? null : addDays(dayOf(now()), days))
    // Operators start with all the samples, everyone else with the first two.
    const samples = viewer.role === 'operator' ? SAMPLES : SAMPLES.slice(0, 2)
    return samples.map(([title, progress, day, fields, ...steps]) =>
      goal(
        { title, target_date: inDays(day), ...fields },
        progress,
        steps.map(([step, due, isDone]) => milestone(step, inDays(due), isDone)),
      ),
    )
  }, personKey)

  function goalOf(viewer: Viewer, id: string) {
    const found = storeOf(viewer).find((each) => each.id === Number(id))
    if (!found) throw notFound()
    return found
  }

  // Searches this goal only, so the id of a milestone that belongs to another goal gives 404.
  function stepOf({ milestones }: Goal, id: string) {
    const found = milestones.find((each) => each.id === Number(id))
    if (!found) throw notFound()
    return found
  }

  /** Removes the milestones, which only `GET /api/plan/goals/:id` returns. */
  const wire = (goal: Goal) => ({ ...goal, milestones: undefined })

  return {
    'GET /api/plan/goals': ({ viewer }) => ({ items: storeOf(viewer).map(wire) }),

    'GET /api/plan/goals/stats': ({ viewer }) => {
      const goals = storeOf(viewer)
      const done = goals.filter(({ status }) => status === 'completed')
      const active = goals.filter(({ status }) => status === 'active')
      // Year and month, such as '2026-03', which the completion stamps of this month start with.
      const month = dayOf(now()).slice(0, 7)
      return {
        active: active.length,
        completed: done.length,
        completed_this_month: done.filter((each) => each.completed_at?.startsWith(month)).length,
        avg_progress: mean(active.map(({ progress }) => progress)),
      }
    },

    'POST /api/plan/goals': ({ viewer, body }) => {
      const added = goal(body)
      storeOf(viewer).push(added)
      return wire(added)
    },

    'GET /api/plan/goals/:id': ({ viewer }, id = '') => {
      const found = goalOf(viewer, id)
      return {
        ...found,
        milestones: found.milestones.map((each) => ({ ...each, goal_id: found.id })),
      }
    },

    'PATCH /api/plan/goals/:id': ({ viewer, body }, id = '') => {
      const changed = goalOf(viewer, id)
      // A status in the body wins. Without one, a progress of 100 completes the goal and any other
      // value keeps the current status, so going from 60 to 80 leaves an active goal active.
      const progress = int(body.progress) ?? changed.progress
      const status = str(body.status) ?? (progress === 100 ? 'completed' : changed.status)
      // For the target date, `in` distinguishes a field that wasn't sent, which keeps the old
      // date, from one that was sent and replaces it.
      Object.assign(changed, {
        progress,
        status,
        target_date: 'target_date' in body ? str(body.target_date) : changed.target_date,
        completed_at: status === 'completed' ? stamp(now()) : null,
      })
      return wire(changed)
    },

    'DELETE /api/plan/goals/:id': ({ viewer }, id = '') => {
      const goals = storeOf(viewer)
      // `goalOf` throws for an unknown id before `splice` runs, so an index of -1 can't remove the
      // last goal.
      goals.splice(goals.indexOf(goalOf(viewer, id)), 1)
    },

    'POST /api/plan/goals/:id/milestones': ({ viewer, body }, id = '') => {
      const added = milestone(titleOf(body), str(body.target_date))
      goalOf(viewer, id).milestones.push(added)
      return added
    },

    'PATCH /api/plan/goals/:id/milestones/:step': ({ viewer, body }, id = '', step = '') => {
      // Any status other than 'completed' makes the milestone pending again and clears its time.
      const isDone = body.status === 'completed'
      return Object.assign(stepOf(goalOf(viewer, id), step), {
        status: isDone ? 'completed' : 'pending',
        completed_at: isDone ? stamp(now()) : null,
      })
    },

    'DELETE /api/plan/goals/:id/milestones/:step': ({ viewer }, id = '', step = '') => {
      const found = goalOf(viewer, id)
      // `stepOf` returns the very object held in the array, which `indexOf` needs because it
      // compares by identity.
      found.milestones.splice(found.milestones.indexOf(stepOf(found, step)), 1)
    },
  }
}
