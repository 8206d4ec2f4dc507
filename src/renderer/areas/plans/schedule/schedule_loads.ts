/** Loads the user's plan items and goals, and the shift handovers. */
import { shallowRef } from 'vue'
import { compareTexts } from '../../../../core/tools/collation'
import { addDays, shanghaiDate, weekOf } from '../../../../core/tools/days'
import { validEntries, obj, str } from '../../../../core/tools/readers'
import { shape, text } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'
import { createLoad } from '../../../base/model_kit/load'
import { failed, loaded, readResponse } from '../../../base/model_kit/load_result'
import type { LoadResult } from '../../../base/model_kit/load_result'
import { appFailureText } from '../../../base/requests/status_text'
import { goalsOf } from '../records/goal'
import { overdueWindows } from '../shared/overdue_windows'
import type { PlanApi } from '../shared/plan_api'
import { linksPlans, planId, planTasksOf } from '../shared/plan_task'
import type { PlanTask } from '../shared/plan_task'

const personName = (value: unknown) => text(obj(value)?.name)
const shiftOf = shape(
  { id: planId },
  {
    company_id: text,
    company_name: str,
    day: text,
    shift: text,
    from_person: personName,
    to_person: personName,
    handover_at: str,
    note: text,
  },
)
export type ShiftHandover = Accepted<typeof shiftOf>

const FOCUS_DAYS = 62
const FOCUS_WINDOWS = 6

export type ScheduleRequests = Pick<PlanApi, 'today' | 'tomorrow' | 'tasks' | 'goals' | 'shifts'>

export function createScheduleLoads(plans: ScheduleRequests, now: () => number) {
  /** The date for which the lists were loaded. */
  const day = shallowRef(shanghaiDate(0, now()))
  /**
   * Creates a load for a list that belongs to a date. The first load on a new day drops the old
   * list at once, even if it then fails.
   */
  const loadOfDay = <T>(read: (today: string) => Promise<LoadResult<T>>) =>
    createLoad({
      scope: () => shanghaiDate(0, now()),
      ask: (today) => read((day.value = today)),
    })

  const today = loadOfDay(async () => readResponse(await plans.today(), planTasksOf))
  const tomorrow = loadOfDay(async () => readResponse(await plans.tomorrow(), planTasksOf))
  const week = loadOfDay(async (date) =>
    readResponse(await plans.tasks(weekOf(date)), (response) => ({
      tasks: planTasksOf(response),
      isLinked: linksPlans(response),
    })),
  )
  const goals = createLoad({
    ask: async () => readResponse(await plans.goals(), goalsOf),
  })
  const shifts = createLoad({
    ask: async () =>
      readResponse(await plans.shifts(), (response) => validEntries(obj(response)?.items, shiftOf)),
  })

  /**
   * Open items of the past year, loaded in several requests. If some requests fail, the items from
   * the others are shown with the reason.
   */
  const overdue = createLoad<readonly PlanTask[]>({
    async ask() {
      const responses = await Promise.all(
        overdueWindows(now()).map((days) => plans.tasks(days, 'pending')),
      )
      const tasks = responses.flatMap(({ ok, data }) => (ok ? planTasksOf(data) : []))
      const open = tasks.filter(
        ({ status, plan_date }) =>
          status === 'pending' && compareTexts(plan_date, shanghaiDate(0, now())) < 0,
      )
      const items = [...new Map(open.map((task) => [task.id, task])).values()]
      const missing = responses.find(({ ok }) => !ok)
      if (!missing) return loaded(items)
      const why = appFailureText(missing)
      return items.length > 0 ? loaded(items, why) : failed(why, missing.status)
    },
  })

  /**
   * Searches the past year for an open item. If it isn't found, resolves to null, or to the reason
   * if a request has failed.
   */
  async function find(id: number): Promise<PlanTask | string | null> {
    let missing: string | null = null
    let to = shanghaiDate(0, now())
    for (let at = 0; at < FOCUS_WINDOWS; at += 1) {
      const from = addDays(to, 1 - FOCUS_DAYS)
      const response = await plans.tasks({ from, to }, 'pending')
      const found = response.ok && planTasksOf(response.data).find((task) => task.id === id)
      if (found) return found
      if (!response.ok) missing ??= appFailureText(response)
      to = addDays(from, -1)
    }
    return missing
  }

  /** Whether the service still has the item; true if that can't be checked. */
  async function isListed({ id, plan_date: day }: PlanTask) {
    const { ok, data } = await plans.tasks({ from: day, to: day })
    return !ok || planTasksOf(data).some((task) => task.id === id)
  }

  /**
   * Applies a change to an item in all lists, and removes it from those where it doesn't belong any
   * more. If `change` returns null, the item is removed everywhere.
   */
  function edit(id: number, change: (task: PlanTask) => PlanTask | null) {
    const among = (belongs: (task: PlanTask) => boolean) => (tasks: readonly PlanTask[]) =>
      tasks.flatMap((task) => {
        const now = task.id === id ? change(task) : task
        return now && (now === task || belongs(now)) ? [now] : []
      })
    today.change(among(({ plan_date }) => plan_date === day.value))
    tomorrow.change(among(({ plan_date }) => plan_date === addDays(day.value, 1)))
    overdue.change(among(({ status, plan_date }) => status === 'pending' && plan_date < day.value))
    const { from, to } = weekOf(day.value)
    const ofWeek = among(({ plan_date }) => from <= plan_date && plan_date <= to)
    week.change((held) => ({ ...held, tasks: ofWeek(held.tasks) }))
  }

  return Object.freeze({ day, today, tomorrow, week, goals, shifts, overdue, find, isListed, edit })
}
export type ScheduleLoads = ReturnType<typeof createScheduleLoads>
