/*
 * Keeps recurring rules and goals in memory and serves them over list, create, change and delete
 * routes. Handlers ask `deskOf` for the viewer's desk and then read or mutate its two arrays in
 * place, so a later request to that desk sees the change. A desk starts with sample entries built
 * by the same `rule` and `goal` helpers that the POST handlers use. The goal statistics are
 * computed on request from the status, progress and completion time that the PATCH handler keeps
 * in step.
 */
import { addDays } from '../../../../src/core/tools/days'
import { filled, int, str } from '../../../../src/core/tools/readers'
import type { Rec } from '../../../../src/core/tools/readers'
import { createDesks } from '../../calls'
import type { Call } from '../../calls'
import { notFound, Refusal } from '../../router'
import type { Routes } from '../../router'
import { dayOf, stamp } from '../../time'

interface Rule {
  readonly id: number
  readonly title: string
  readonly description: string
  readonly priority: string
  readonly category: string
  readonly cron_expr: string
  status: string
}

interface Goal {
  readonly id: number
  readonly title: string
  readonly description: string
  readonly category: string
  readonly priority: string
  status: string
  target_date: string | null
  progress: number
  completed_at: string | null
}

/**
 * The empty check comes after trimming, so a title made only of spaces is refused with 422 as
 * well.
 */
const titleOf = (body: Rec) => {
  const title = filled(body.title)?.trim()
  if (!title) throw new Refusal(422, '写一个标题')
  return title
}

/**
 * Path ids arrive as text. A missing one defaults to '', which converts to 0, and since ids start
 * at 301 the search then ends in `notFound`.
 */
function entryOf<T extends { readonly id: number }>(entries: readonly T[], id: string): T {
  const entry = entries.find((each) => each.id === Number(id))
  if (!entry) throw notFound()
  return entry
}

/**
 * `entryOf` throws for an unknown id before `splice` runs. Otherwise `indexOf` could give -1, and
 * `splice` would delete the last entry.
 */
const remove = <T extends { readonly id: number }>(entries: T[], id: string) =>
  void entries.splice(entries.indexOf(entryOf(entries, id)), 1)

/**
 * An empty list gives null rather than the NaN of 0 / 0. The two sample goals, 60 and 35, average
 * 47.5, which rounds to 48.
 */
const mean = (numbers: readonly number[]) =>
  numbers.length === 0
    ? null
    : Math.round(numbers.reduce((sum, each) => sum + each, 0) / numbers.length)

/** Recurring plan items, and goals. */
export function createPlanNoteRoutes(now: () => number): Routes<Call> {
  // The counter lives outside the desks, so rules and goals of all desks draw from one sequence
  // and no two entries get the same generated id.
  let lastId = 300
  const nextId = () => (lastId += 1)

  const rule = (title: string, cron_expr: string, status = 'active', body: Rec = {}): Rule => ({
    id: nextId(),
    title,
    description: str(body.description) ?? '',
    priority: str(body.priority) ?? 'medium',
    category: str(body.category) ?? 'work',
    cron_expr,
    status,
  })

  const goal = (title: string, progress: number, body: Rec): Goal => ({
    id: nextId(),
    title,
    description: str(body.description) ?? '',
    category: str(body.category) ?? 'work',
    priority: str(body.priority) ?? 'medium',
    status: 'active',
    target_date: str(body.target_date),
    progress,
    completed_at: null,
  })

  // The day is read when a desk is created, so the sample target dates lie 24 and 51 days after
  // that moment.
  const deskOf = createDesks(() => {
    const today = dayOf(now())
    return {
      rules: [
        rule('早上先看超时订单', '0 9 * * 1-6'),
        rule('周五对推广账单', '0 16 * * 5'),
        rule('月初盘点赠品', '0 10 1 * *', 'paused'),
      ],
      goals: [
        goal('把退款率降到 3% 以下', 60, { target_date: addDays(today, 24), priority: 'high' }),
        goal('新增 30 位代发客户', 35, { target_date: addDays(today, 51) }),
      ],
    }
  })

  return {
    'GET /api/plan/recurring': ({ viewer }) => ({ items: deskOf(viewer).rules }),

    'POST /api/plan/recurring': ({ viewer, body }) => {
      const added = rule(titleOf(body), str(body.cron_expr) ?? '0 9 * * *', 'active', body)
      deskOf(viewer).rules.push(added)
      return added
    },

    'PATCH /api/plan/recurring/:id': ({ viewer, body }, id = '') =>
      Object.assign(entryOf(deskOf(viewer).rules, id), body),

    'DELETE /api/plan/recurring/:id': ({ viewer }, id = '') => remove(deskOf(viewer).rules, id),

    'GET /api/plan/goals': ({ viewer }) => ({ items: deskOf(viewer).goals }),

    'GET /api/plan/goals/stats': ({ viewer }) => {
      const { goals } = deskOf(viewer)
      const done = goals.filter(({ status }) => status === 'completed')
      const active = goals.filter(({ status }) => status === 'active')
      // Cuts a day such as 2026-10-26 to 2026-10. The prefix test below relies on `stamp` starting
      // with the date in the same form.
      const month = dayOf(now()).slice(0, 7)
      return {
        active: active.length,
        completed: done.length,
        completed_this_month: done.filter((each) => each.completed_at?.startsWith(month)).length,
        avg_progress: mean(active.map(({ progress }) => progress)),
      }
    },

    'POST /api/plan/goals': ({ viewer, body }) => {
      const added = goal(titleOf(body), 0, body)
      deskOf(viewer).goals.push(added)
      return added
    },

    'PATCH /api/plan/goals/:id': ({ viewer, body }, id = '') => {
      const changed = entryOf(deskOf(viewer).goals, id)
      const progress = int(body.progress) ?? changed.progress
      // An explicit status wins over the progress. A goal at 60 that gets only progress 100
      // becomes completed, while progress 100 sent with status 'active' stays active and has no
      // completion time.
      const status = str(body.status) ?? (progress === 100 ? 'completed' : changed.status)
      // Only these four fields can change here. The `in` test tells an omitted target date, which
      // keeps the old one, from a null, which clears it.
      return Object.assign(changed, {
        progress,
        status,
        target_date: 'target_date' in body ? str(body.target_date) : changed.target_date,
        completed_at: status === 'completed' ? stamp(now()) : null,
      })
    },

    'DELETE /api/plan/goals/:id': ({ viewer }, id = '') => remove(deskOf(viewer).goals, id),
  }
}
