/*
 * Runs the same deletion tests on the schedule, the recurring tasks and the goals, after adapting
 * their models to one shape: load the list, read the rows, remove one. `open` answers the list
 * requests from one mutable `service` and leaves a deletion pending until the test calls
 * `respond`. A test can thus change the signed-in person or the service's items between a request
 * and its response.
 */
import { expect, test } from 'vitest'
import type { ApiResult } from '../../../shared/records'
import { okResponse, NO_RESPONSE, errorResponse } from '../../../shared/testing'
import { createTestDeps, personOf } from '../../base/model_kit/testing'
import type { Question } from '../../kit/dialogs/confirm'
import { createGoals } from './goals/goals_model'
import { createRecurring } from './recurring/recurring_model'
import { createSchedule } from './schedule/schedule_model'
import { planApi } from './shared/plan_api'

const THING = { id: 1, title: '对账', status: 'active', plan_date: '2026-03-02', progress: 10 }

function open() {
  const { deps: screenDeps, world, recorded } = createTestDeps()
  const service = { items: [THING] }
  const list = () => Promise.resolve(okResponse(service))
  let respond: (now: ApiResult) => void = () => undefined
  // Stores the resolver of the latest deletion, so `respond` has an effect only after `remove` has
  // sent its request.
  const remove = () => new Promise<ApiResult>((now) => (respond = now))
  const deps = {
    ...screenDeps,
    // Confirms at once by running the question's action, and counts it as done only if the action
    // yields null.
    ask: async ({ run }: Question) => (await run?.()) === null,
    onPostponed: () => undefined,
    plans: {
      ...planApi,
      ...{ today: list, tasks: list, recurring: list, goals: list, goal: list },
      ...{ deleteTask: remove, deleteRecurring: remove, deleteGoal: remove },
    },
  }
  // Looks up `respond` at call time. Returning the variable itself would hand out the initial
  // function, which does nothing.
  return { deps, world, recorded, service, respond: (now: ApiResult) => respond(now) }
}
type Deps = ReturnType<typeof open>['deps']

const LISTS = {
  日程(deps: Deps) {
    const model = createSchedule(deps)
    return { load: model.loads.today.load, rows: () => model.rows, remove: model.remove }
  },
  重复任务(deps: Deps) {
    const model = createRecurring(deps)
    return { load: model.rules.load, rows: () => model.rows, remove: model.remove }
  },
  目标(deps: Deps) {
    const model = createGoals(deps)
    const rows = () => model.all.map(({ goal }) => goal)
    return { load: model.goals.load, rows, remove: model.remove }
  },
}

test.each(Object.entries(LISTS))(
  '%s: a deleted row disappears at once, and no toast is shown if another person has signed in meanwhile',
  async (_, list) => {
    const { deps, world, recorded, respond } = open()
    const { load, rows, remove } = list(deps)
    const removeFirst = () => remove(rows()[0] as never)
    await load()
    const removing = removeFirst()
    respond(okResponse())
    expect(await removing).toBe(true)
    // The service still has the row, so it's the model that removed it and not a reload.
    expect([rows().length, recorded.length]).toEqual([0, 1])

    await load()
    const late = removeFirst()
    // The person changes while the deletion is pending, so its toast must not reach the new
    // person: the count stays at 1.
    world.me = personOf('boss', { person_no: 'P2' })
    respond(okResponse())
    await late
    expect(recorded).toHaveLength(1)
  },
)

test.each(Object.entries(LISTS))(
  '%s: a deletion that gets a 404 or no response succeeds if the reloaded list lacks the row',
  async (_, list) => {
    for (const failure of [errorResponse(404), NO_RESPONSE]) {
      const { deps, recorded, service, respond } = open()
      const { load, rows, remove } = list(deps)
      await load()
      const removeFirst = () => {
        const removing = remove(rows()[0] as never)
        respond(failure)
        return removing
      }
      // The service still lists the row, so the failure stands: the row stays and no toast is
      // recorded.
      expect([await removeFirst(), rows().length, recorded]).toEqual([false, 1, []])
      // The same failure now counts as success, as the reloaded list shows that the row is gone.
      service.items = []
      expect([await removeFirst(), rows().length, recorded.length]).toEqual([true, 0, 1])
    }
  },
)
