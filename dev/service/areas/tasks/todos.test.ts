/*
 * Plays whole task workflows through the service's routes, as several people who share one service
 * within a test. Tasks are chosen by their properties and not by fixed ids, and lists pass through
 * the client's own parser, so a response the client can't read fails the test too. A refused
 * request yields its status number, an accepted one the response body, which is why expectations
 * compare with either. The requests within a test build on each other, so their order matters.
 */
import { expect, test } from 'vitest'
import { rowRef } from '../../../../src/renderer/areas/tasks/shared/card_rows'
import { taskOf, taskPageOf } from '../../../../src/renderer/areas/tasks/shared/task'
import type { Task } from '../../../../src/renderer/areas/tasks/shared/task'
import { openService } from '../../testing'
import type { ResponseBody } from '../../testing'

/**
 * The three askers come from the same service, so what one of them does is seen by the others.
 * Each call opens the service anew.
 */
const people = () => {
  const service = openService()
  const [operator, boss, hq] = ['operator', '叶南橙', 'hq'].map(service.as)
  if (!operator || !boss || !hq) throw new Error('sample persons are missing')
  return { operator, boss, hq }
}
type Ask = ReturnType<typeof people>['hq']

/**
 * Reads at most 200 tasks. An unreadable page throws here, which keeps it apart from a search
 * without a match.
 */
function tasks(ask: Ask, query: string): readonly Task[] {
  const page = taskPageOf(ask(`GET /api/plan/todo?limit=200&${query}`))
  if (!page) throw new Error('the client can not read the tasks')
  return page.items
}

/**
 * Throws when the sample data has no suitable task, so a test can't pass without having tested
 * one.
 */
function taskWhere(ask: Ask, query: string, wanted: (task: Task) => boolean) {
  const found = tasks(ask, query).find(wanted)
  if (!found) throw new Error(`no matching task in ${query}`)
  return { ...found, path: `/api/plan/todo/${String(found.id)}` }
}

const REPORT = { note: '办好了' }
/**
 * Picks tasks for which a note is enough. The module 推广 is left out because its submitted work
 * waits for confirmation and doesn't go straight to `check`.
 */
const needsNoDetails = ({ needRecall, needOutcome, needClearance, module }: Task) =>
  !needRecall && !needOutcome && !needClearance && module !== '推广'

test('an operator has to claim an unassigned task before submitting it, and only a supervisor can accept it', () => {
  const { operator, boss } = people()
  const { path } = taskWhere(
    operator,
    'scope=pool&ai_exec=true&status=open',
    (task) => needsNoDetails(task) && task.actions.includes('claim'),
  )
  // The answer is 403 and not 409: `submit` may start from `open`, but the operator doesn't own
  // the task yet, and rights are checked before the status.
  expect(operator(`POST ${path}/submit`)).toBe(403)
  expect(operator(`POST ${path}/claim`)).toMatchObject({ status: 'in_progress', owner_is_me: true })
  expect(operator(`POST ${path}/submit`, REPORT)).toMatchObject({ status: 'check', reported: true })
  expect(operator(`POST ${path}/accept`)).toBe(403)
  // The operator still owns the task, so now it is the status `check` that refuses a second
  // submission.
  expect(operator(`POST ${path}/submit`, REPORT)).toBe(409)
  // A function, so that the inbox is read afresh before and after the acceptance. Its links equal
  // the task's path without `/api`.
  const reminder = () =>
    boss<{ items: ResponseBody[] }>('GET /api/hub/inbox').items.find(
      ({ link }) => link === path.replace('/api', ''),
    )
  expect(reminder()).toMatchObject({ read_at: null })
  expect(boss(`POST ${path}/accept`)).toMatchObject({ status: 'done', close_way: 'accept' })
  expect(reminder()).toMatchObject({ read_at: expect.any(String) as string })
})

test('a report with a number in place of its date is refused', () => {
  const { operator } = people()
  const { id, path } = taskWhere(
    operator,
    'scope=mine',
    (task) => needsNoDetails(task) && task.actions.includes('report'),
  )
  // The digits look like a date, but the value is a number and not text. The refusal changes
  // nothing, so the next report succeeds.
  expect(operator(`POST ${path}/report`, { ...REPORT, acted_on: 20_260_302 })).toBe(422)
  expect(operator(`POST ${path}/report`, REPORT)).toMatchObject({ id })
})

test('a request to drop a task needs a valid reason and waits for acceptance', () => {
  const { operator, hq } = people()
  const { path } = taskWhere(operator, 'scope=mine', ({ actions }) => actions.includes('drop'))
  expect(operator(`POST ${path}/drop`, { reason: '不做了' })).toBe(422)
  const reason = { reason: '和昨天那条重复', reason_code: 'duplicate' }
  expect(operator(`POST ${path}/drop`, reason)).toMatchObject({ status: 'check', reported: false })
  // Accepting a request to drop ends in `dropped`, not `done`. The acceptance has no note, so the
  // reason shown is still the one from the request.
  expect(hq(`POST ${path}/accept`)).toMatchObject({ status: 'dropped', reason: reason.reason })
})

test("tasks about customers, payments and stock can't be submitted with a note alone", () => {
  const { operator } = people()
  // Returns the new status, or the number of the refusal, since a number has no `status`. The task
  // is looked up again for each call; a refused one keeps its status and can be found again.
  const submit = (wanted: (task: Task) => boolean, more: object = {}) => {
    const { path } = taskWhere(operator, 'scope=mine&single_only=true', wanted)
    const response = operator<{ status?: string }>(`POST ${path}/submit`, { ...REPORT, ...more })
    return response.status ?? response
  }
  const called = ({ recallTrigger }: Task) => recallTrigger === 'decline'
  expect(submit(called)).toBe(422)
  expect(submit(called, { recall_contact: 'phone', recall_response: 'return' })).toBe('check')
  const paid = ({ needOutcome }: Task) => needOutcome
  expect(submit(paid, { outcome_code: 'promise_pay' })).toBe(422)
  expect(submit(paid, { outcome_code: 'price' })).toBe('check')
  expect(submit(({ needClearance }) => needClearance)).toBe(422)
})

test('work that the source system has to confirm waits until a supervisor resolves it', () => {
  const { hq } = people()
  const { path } = taskWhere(hq, 'scope=all&status=open', ({ module }) => module === '推广')
  // An open task that still needs approval allows no step but `approve` and `reject`, so the claim
  // has to come second.
  hq(`POST ${path}/approve`)
  hq(`POST ${path}/claim`)
  const sync = { status: 'in_progress', sync_state: 'pending' }
  expect(hq(`POST ${path}/submit`)).toMatchObject(sync)
  // While the confirmation is pending, `sync-resolve` is the only step allowed, even though the
  // status is `in_progress`.
  expect(hq(`POST ${path}/submit`)).toBe(409)
  // A rejected result ends the waiting and leaves the task `in_progress`, which is what lets the
  // next line submit it again.
  expect(hq(`POST ${path}/sync-resolve`, { result: 'rejected' })).toMatchObject({ reported: false })
  hq(`POST ${path}/submit`)
  expect(hq(`POST ${path}/sync-resolve`, { result: 'effective' }).status).toBe('check')
})

test('outdated rows are refused, and accepting the last row completes the task', () => {
  const { operator, hq } = people()
  const { path } = taskWhere(
    operator,
    'scope=mine',
    ({ module, hasRows }) => module === '商品处理' && hasRows,
  )
  // Reads the rows anew on each call, so the references fit their current state. `old` below is
  // taken once, before any change, to serve as the outdated one.
  const refs = (rule: string) =>
    (taskOf(operator(`GET ${path}`))?.rows ?? [])
      .filter(({ ruleId }) => ruleId === rule)
      .map(rowRef)
  const changeRows = (ask: Ask, action: string, rule: string, body: object = {}) =>
    ask<{ status?: string }>(`POST ${path}/rows/${action}`, { rows: refs(rule), ...body })
  const [old] = refs('goods_stale')
  const form_values = { decision: 'keep', until: '', note: '' }

  // Refused with valid input because the list as a whole has not been approved.
  expect(changeRows(operator, 'handle', 'goods_stale', { form_values })).toBe(409)
  hq(`POST ${path}/approve`)
  expect(changeRows(operator, 'handle', 'goods_stale', { result: '清仓' })).toBe(422)
  // One group of rows is still unhandled, so the task stays `in_progress`. It moves to `check`
  // when the second group is handled, and to `done` only when both are accepted.
  expect(changeRows(operator, 'handle', 'goods_stale', { form_values }).status).toBe('in_progress')
  expect(changeRows(operator, 'handle', 'goods_image', { result: '换了' }).status).toBe('check')
  expect(changeRows(operator, 'accept', 'goods_image')).toBe(403)
  expect(hq(`POST ${path}/rows/accept`, { rows: [old] })).toBe(409)
  expect(changeRows(hq, 'accept', 'goods_image').status).toBe('check')
  expect(changeRows(hq, 'accept', 'goods_stale').status).toBe('done')
})

test('/dev/reset adds the requested numbers of tasks to a person and to the pool', () => {
  const { operator } = people()
  // Uses the total that the service reports, because a page of items could not show 2000 tasks.
  const total = (scope: string) =>
    operator<{ total: number }>(`GET /api/plan/todo?scope=${scope}&single_only=true`).total
  const [mine, pool] = [total('mine'), total('pool')]
  operator('POST /dev/reset', { person: 'operator', tasks: 2000, pool: 300 })
  // Comparing differences makes the test independent of how many tasks the samples hold.
  expect([total('mine') - mine, total('pool') - pool]).toEqual([2000, 300])
})

test('a task whose approval is refused is dropped', () => {
  const { operator, boss } = people()
  const { path } = taskWhere(boss, 'scope=all', ({ canApprove }) => canApprove)
  // Anybody may claim an open task, so this is refused for the missing approval and not for a
  // missing right.
  expect(operator(`POST ${path}/claim`)).toBe(409)
  expect(boss(`POST ${path}/reject`, { reason: '这个月不进货' })).toMatchObject({
    status: 'dropped',
    reason: '这个月不进货',
  })
})
