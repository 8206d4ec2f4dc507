/*
 * Serves a person's own plan items and reminders. The routes look up entries in the viewer's
 * store, change them in place and return items in the form that `taskWire` gives them. After a
 * change of an item's day, times or status, `stores.schedule` is called so that the reminders can
 * follow. Nothing here sends a reminder: a snooze only sets a new time and makes it pending again.
 */
import { addDays } from '../../../../src/core/tools/days'
import { count, idOf } from '../../../../src/core/tools/readers'
import type { Rec } from '../../../../src/core/tools/readers'
import { compareTasks } from '../../../../src/renderer/areas/plans/shared/plan_order'
import type { Call, Viewer } from '../../calls'
import { notFound, Refusal } from '../../router'
import type { Routes } from '../../router'
import { dayOf, isDayBetween, MINUTE, stamp } from '../../time'
import type { Inbox } from '../messages/inbox'
import type { PlanItem, PlanStores } from './plan_stores'
import { clock, day, newTask, taskWire } from './plan_wire'

const STATUSES = ['pending', 'completed', 'cancelled']
const SNOOZES = [10, 30, 60]

export interface PlanDeps {
  readonly now: () => number
  readonly inbox: Inbox
  readonly stores: PlanStores
}

/** A person's plan items and their reminders. */
export function createPlanRoutes({ now, inbox, stores }: PlanDeps): Routes<Call> {
  const { storeOf } = stores

  // Looks only in the viewer's own store, so another person's item gives 404.
  function taskOf(viewer: Viewer, id: string) {
    const task = storeOf(viewer).tasks.find((each) => each.id === Number(id))
    if (!task) throw notFound()
    return task
  }

  function reminderOf(viewer: Viewer, id: string) {
    const reminder = storeOf(viewer).reminders.find((each) => each.id === Number(id))
    if (!reminder) throw notFound()
    return reminder
  }

  const wire = (task: PlanItem) => taskWire(task, now())

  const tasksOn = (viewer: Viewer, days: number) => {
    const wanted = addDays(dayOf(now()), days)
    // `filter` returns a new array, so sorting it leaves the order in the store alone.
    return {
      items: storeOf(viewer)
        .tasks.filter((task) => task.plan_date === wanted)
        .sort(compareTasks)
        .map(wire),
    }
  }

  // Moves an item to today or later and counts one more postponement. Both times come from the
  // body and aren't kept from the item. All values are read and checked before `Object.assign`
  // runs, so a refused request changes nothing. The postpone route passes tomorrow as the day,
  // which a `plan_date` in its body overrides.
  function move(viewer: Viewer, id: string, body: Rec) {
    const task = taskOf(viewer, id)
    const to = day(body.plan_date)
    if (to < dayOf(now())) throw new Refusal(422, '不能改到今天以前')
    Object.assign(task, {
      plan_date: to,
      planned_time: clock(body.planned_time),
      end_time: clock(body.end_time),
      postpone_count: task.postpone_count + 1,
    })
    // Has to come after the assignment, so that scheduling sees the new day and times.
    stores.schedule(storeOf(viewer), task)
    return wire(task)
  }

  return {
    'GET /api/plan/tasks/today': ({ viewer }) => tasksOn(viewer, 0),

    'GET /api/plan/tasks/tomorrow': ({ viewer }) => tasksOn(viewer, 1),

    'GET /api/plan/tasks': ({ viewer, query }) => {
      // A missing or empty status turns this filter off.
      const status = query.get('status')
      return {
        items: storeOf(viewer)
          .tasks.filter(
            (task) =>
              isDayBetween(task.plan_date, query.get('from'), query.get('to')) &&
              (!status || task.status === status),
          )
          .map(wire),
      }
    },

    'POST /api/plan/tasks': ({ viewer, body }) => wire(stores.add(storeOf(viewer), newTask(body))),

    'DELETE /api/plan/tasks/:id': ({ viewer }, id = '') => {
      const { tasks } = storeOf(viewer)
      // `taskOf` throws for an unknown id before `splice` runs. Otherwise `indexOf` would give -1,
      // and `splice` would remove the last item.
      tasks.splice(tasks.indexOf(taskOf(viewer, id)), 1)
    },

    'POST /api/plan/tasks/:id/status': ({ viewer, body }, id = '') => {
      const task = taskOf(viewer, id)
      const status = STATUSES.find((each) => each === body.status)
      if (!status) throw new Refusal(422, '没有这个状态')
      task.status = status
      // Any other status clears the time, so a reopened item doesn't look completed.
      task.completed_at = status === 'completed' ? stamp(now()) : null
      stores.schedule(storeOf(viewer), task)
      return wire(task)
    },

    'POST /api/plan/tasks/:id/postpone': ({ viewer, body }, id = '') =>
      move(viewer, id, { plan_date: addDays(dayOf(now()), 1), ...body }),

    'POST /api/plan/tasks/:id/reschedule': ({ viewer, body }, id = '') => move(viewer, id, body),

    'GET /api/plan/reminders': ({ viewer, query }) => {
      // Reverses a copy, so the store keeps its own order. `total` below counts all reminders, not
      // just the returned page: offset 20 and limit 10 return positions 20 to 29.
      const all = storeOf(viewer).reminders.toReversed()
      const offset = count(Number(query.get('offset')))
      return {
        items: all
          .slice(offset, offset + (idOf(Number(query.get('limit'))) ?? 50))
          .map((reminder) => ({
            id: reminder.id,
            kind: 'task',
            task_id: reminder.task.id,
            title: reminder.task.title,
            content: reminder.task.description,
            trigger_at: stamp(reminder.at),
            status: reminder.status,
            snooze_count: reminder.snoozes,
            hub_message_id: reminder.message,
          })),
        total: all.length,
      }
    },

    'POST /api/plan/reminders/:id/respond': ({ viewer }, id = '') => {
      reminderOf(viewer, id).status = 'responded'
      return { ok: true }
    },

    'POST /api/plan/reminders/:id/snooze': ({ viewer, body }, id = '') => {
      const reminder = reminderOf(viewer, id)
      // The comparison is strict, so the number 30 is accepted but the text '30' is refused.
      const minutes = SNOOZES.find((each) => each === body.minutes)
      if (!minutes) throw new Refusal(422, '只能推迟 10、30 或 60 分钟')
      // Marks the message already sent as read, so that it doesn't stay unread during the snooze.
      // A reminder that hasn't sent one has null here.
      if (reminder.message !== null) inbox.read(viewer, reminder.message)
      // Counts from now, not from the former time: a reminder for 09:40 that is snoozed at 09:50
      // for 30 minutes is due at 10:20.
      reminder.at = now() + minutes * MINUTE
      reminder.status = 'pending'
      reminder.snoozes += 1
      return { ok: true }
    },
  }
}
