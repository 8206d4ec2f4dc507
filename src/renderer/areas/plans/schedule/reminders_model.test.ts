/*
 * Runs the reminders model against stubbed plan requests. One test follows the paging offsets
 * across two pages, the other switches the stubbed answers between two attempts to mark a reminder
 * as handled. Both read the outcome from the load's data and the model's notice, so the list and
 * the messages are checked together.
 */
import { expect, test } from 'vitest'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { createTestDeps } from '../../../base/model_kit/testing'
import { createPlanReminders } from './reminders_model'

test('older reminders load from the next offset, even if a page is shorter than requested', async () => {
  const offsets: number[] = []
  const { load } = createPlanReminders({
    ...createTestDeps().deps,
    readOnly: () => false,
    plans: {
      reminders(_, offset) {
        offsets.push(offset)
        // Returns 20 entries although the model asks for 50, so an offset advanced by the
        // requested size would skip reminders.
        const items = Array.from({ length: 20 }, (_each, at) => ({ id: String(offset + at + 1) }))
        return Promise.resolve(okResponse({ items, total: 40 }))
      },
      snooze: () => Promise.resolve(okResponse()),
      respond: () => Promise.resolve(okResponse()),
    },
  })
  await load.load()
  await load.more()
  expect(offsets).toEqual([0, 20])
  expect(load.state.data).toMatchObject({ total: 40, next: null })
  expect(load.state.data?.items).toHaveLength(40)
})

test('a handled reminder stays handled if the reload fails, and a refused request shows its reason', async () => {
  const { deps, recorded } = createTestDeps()
  // The stubs read this object at call time, so replacing a field changes the next answer.
  const world = { list: okResponse({ items: [{ id: 1, status: 'sent' }] }), write: okResponse() }
  const { load, state, respond } = createPlanReminders({
    ...deps,
    readOnly: () => false,
    plans: {
      reminders: () => Promise.resolve(world.list),
      snooze: () => Promise.resolve(world.write),
      respond: () => Promise.resolve(world.write),
    },
  })
  await load.load()
  const [first] = load.state.data?.items ?? []
  if (!first) throw new Error('no reminder')
  world.write = errorResponse(409, '已经过期了')
  await respond(first)
  expect(state).toEqual({ notice: '状态没改成（已经过期了）', isRefused: true })

  // With the list failing, 'responded' can only come from the model's own update of the row.
  Object.assign(world, { list: errorResponse(500), write: okResponse() })
  await respond(first)
  expect(load.state.data?.items).toMatchObject([{ status: 'responded' }])
  // The refusal left no toast: its reason is shown in the notice, and the later success clears
  // `isRefused`.
  expect([recorded, state.isRefused]).toEqual([['success: 已处理'], false])
})
