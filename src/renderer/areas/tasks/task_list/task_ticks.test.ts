/*
 * Checks how ticks and failure reasons follow a task list through filters, reloads and batches.
 * `open` builds the ticks over a reactive `world`, whose `tasks` and `hidden` the tests change to
 * imitate loading and filtering. The expectations follow each change directly, so the state has to
 * be current without waiting for Vue's next flush.
 */
import { expect, test } from 'vitest'
import { shallowReactive } from 'vue'
import { okResponse, errorResponse } from '../../../../shared/testing'
import type { Task } from '../shared/task'
import { createTaskTicks } from './task_ticks'
import { parsedTask } from './testing'

const ids = (tasks: readonly Task[]) => tasks.map(({ id }) => id)

function open(...numbers: number[]) {
  const all = numbers.map((id) => parsedTask(id, {}))
  const world = shallowReactive({ tasks: all as readonly Task[] | null, hidden: 0 })
  const ticks = createTaskTicks({
    tasks: () => world.tasks,
    rows: () => (world.tasks ?? []).filter(({ id }) => id !== world.hidden),
    who: () => 'P1',
  })
  return { ...ticks, world, all }
}

test('ticks survive filters, failed loads and reloads, and are removed with their task', () => {
  const { state, tick, world, all } = open(1, 2, 3)
  tick(new Set([1, 2]))
  world.hidden = 2
  expect(ids(state.chosen)).toEqual([1])
  // Null stands for a list without data, which the ticks must outlive. The reload then lacks task
  // 1, so just the tick of 2 is left.
  world.tasks = null
  world.hidden = 0
  world.tasks = all.slice(1)
  expect([ids(state.chosen), [...state.ticked]]).toEqual([[2], [2]])
})

test('tasks that fail in a batch stay ticked with a reason and can be sent again', async () => {
  const { state, tick, run } = open(1, 2, 3, 4)
  tick(new Set([1, 2, 3]))
  const sent: number[] = []
  const batch = {
    can: ({ id }: Task) => id !== 2,
    cannot: '现在不能提交',
    send: async ({ id }: Task) => {
      sent.push(id)
      return id === 3 ? errorResponse(422, '先填客户联系记录') : okResponse()
    },
  }
  expect(await run(batch)).toMatchObject({ done: 1, failed: ['先填客户联系记录'], excluded: 1 })
  expect([...state.reasons]).toEqual([
    [2, '现在不能提交'],
    [3, '先填客户联系记录'],
  ])
  // Task 1 succeeded and lost its tick, so this run covers 2 and 3: 2 is excluded again and 3 is
  // sent a second time.
  await run(batch)
  expect(sent).toEqual([1, 3, 3])
  tick(new Set([2]))
  expect([...state.reasons.keys()]).toEqual([2])
})
