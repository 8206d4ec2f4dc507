/*
 * Runs the verification model against a small service in memory, to check submitting, drafts and
 * the choice of week. `open` keeps the service's state and returns `begin`, which creates a model
 * as opening the screen would. Tests change `refusals` or `world` between steps and then look at
 * the model, the recorded messages or the requested weeks.
 */
import { expect, test } from 'vitest'
import { effectScope, toRaw } from 'vue'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { useReloads } from '../../../base/model_kit/reloads'
import { createTestDeps, personOf } from '../../../base/model_kit/testing'
import { store } from '../../../base/store'
import { figureDraftsOf } from './figure_drafts'
import { item } from './testing'
import { createVerification } from './verification_model'

const WEEK = { week_start: '2026-03-02', due_date: '2026-03-08', streak: 2 }

/** Stands in for a service with five questions for the boss of a company. */
function open() {
  const testDeps = createTestDeps(personOf('branch_boss'))
  // `items` is built from this map for each request, so a question that was submitted is no longer
  // fillable after a reload.
  const submitted = new Map<number, unknown>()
  // The arguments of the error response by question id. A refused answer isn't added to
  // `submitted`.
  const refusals = new Map<number, Parameters<typeof errorResponse>>()
  const requestedWeeks: string[] = []
  const items = () =>
    [1, 2, 3, 4, 5].map((id) =>
      item({ id, submitted: submitted.has(id), can_submit: !submitted.has(id) }),
    )
  const requests = {
    mine(week: string) {
      requestedWeeks.push(week)
      return Promise.resolve(okResponse({ ...WEEK, items: items() }))
    },
    summary: () => Promise.resolve(errorResponse(403)),
    submit(id: number, values: unknown) {
      const refusal = refusals.get(id)
      if (refusal) return Promise.resolve(errorResponse(...refusal))
      submitted.set(id, values)
      return Promise.resolve(okResponse({}))
    },
  }
  // Each call makes a new model, but `figureDraftsOf` returns the same drafts while the person
  // number stays the same.
  const begin = () =>
    createVerification({
      ...testDeps.deps,
      requests,
      drafts: figureDraftsOf(testDeps.deps),
      changed: () => undefined,
    })
  return { ...testDeps, begin, submitted, refusals, requestedWeeks }
}

test('submitting stops at the first refused answer, whose reason is shown until its figure is changed', async () => {
  const { begin, submitted, refusals, recorded } = open()
  const { mine, answering } = begin()
  await mine.load()
  const texts = () => [1, 2, 3, 4, 5].map((id) => answering.entryOf(id).texts.amount)

  // Nothing is typed yet, so the first question is the one to correct, and no message appears as
  // nothing was sent.
  expect(await answering.submit()).toBe(1)
  expect([submitted.size, recorded]).toEqual([0, []])

  // Question 3 is left out: only the answers before the first gap count, so 2 are complete, not 4.
  for (const id of [1, 2, 4, 5]) answering.write(id, 'amount', `${id}.50`)
  expect(answering.complete).toBe(2)
  answering.write(3, 'amount', '3.50')
  refusals.set(2, [422, '推广花费比上周多了十倍'])
  expect(await answering.submit()).toBe(2)
  expect([...submitted]).toEqual([[1, { amount: '1.50' }]])
  expect(recorded).toEqual(['error: 提交了 1 道，还有的没提交成功；已填的内容会保留'])
  // The reload must keep the reason and the unsent figures; only the draft of question 1, now
  // answered, is gone.
  await mine.load()
  expect(answering.entryOf(2).problem).toBe('推广花费比上周多了十倍')
  expect(texts()).toEqual([undefined, '2.50', '3.50', '4.50', '5.50'])

  refusals.clear()
  answering.write(2, 'amount', '0.25')
  expect(answering.entryOf(2).problem).toBe('')
  expect(await answering.submit()).toBeNull()
  // Questions 2 to 5 are sent this time, which makes 4 in the message but 5 in the service.
  expect([submitted.size, recorded.at(-1)]).toEqual([5, 'success: 已提交 4 道核验题'])
  expect(answering.disabledReason).toBe('本期没有可填写的核验题，暂时不能提交')
})

test('drafts survive leaving the screen and an expired login, but are not shown to another person', () => {
  const { begin, world } = open()
  const me = world.me
  begin().answering.write(1, 'amount', '12')
  world.me = null
  // A copy with the same person number: drafts must be matched by number, not by object.
  world.me = me && { ...me }
  const typed = () => begin().answering.entryOf(1).texts
  expect(typed()).toEqual({ amount: '12' })
  world.me = personOf('branch_boss', { person_no: 'P2' })
  expect(typed()).toEqual({})
})

test('another week can be chosen only once the chosen week has loaded', async () => {
  const { begin } = open()
  const { state, mine, showWeek } = begin()
  const loading = mine.load()
  // The first load is still pending, so this call must have no effect.
  showWeek(1)
  expect(state.back).toBe(0)
  await loading
  showWeek(1)
  expect(state.back).toBe(1)
})

test('on Monday 上周 is loaded again, although its data were shown as 本周 on Sunday', async () => {
  const { begin, world, requestedWeeks } = open()
  // A minute before midnight on Sunday; the two minutes added below lead to Monday, 2026-03-09.
  world.now = Date.parse('2026-03-08T23:59:00+08:00')
  store.shown = true
  const screen = effectScope()
  // Vue ties effects to the scope only until the first `await`, so `begin` and `useReloads` must
  // come before it.
  await screen.run(async () => {
    const { mine, showWeek } = begin()
    useReloads(mine)
    await expect.poll(() => mine.state.kind).toBe('ready')
    // Changes the time without notifying Vue, as the real clock isn't reactive.
    toRaw(world).now += 120_000
    await mine.load()
    showWeek(1)
    await expect.poll(() => requestedWeeks.length).toBe(3)
  })
  screen.stop()
  expect(requestedWeeks).toEqual(['2026-03-02', '2026-03-09', '2026-03-02'])
})
