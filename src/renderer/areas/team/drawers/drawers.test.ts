/*
 * Checks the task drawer and the person drawer without a service or a rendered component. The
 * table tests turn wire data into a task and compare the buttons, the current step and the idle
 * text derived from it. The other tests drive the two models with fake requests and compare two
 * logs: `sent` for the requests, and `recorded` for messages and reloads in their order. Both
 * models need a loaded task or list before an action does anything useful, so the tests call
 * `load` first, and some act before it on purpose.
 */
import { expect, test } from 'vitest'
import { watch } from 'vue'
import type { ApiResult } from '../../../../shared/records'
import { okResponse, NO_RESPONSE, errorResponse } from '../../../../shared/testing'
import { createTestDeps } from '../../../base/model_kit/testing'
import { taskOf } from '../../tasks/shared/task'
import type { TodoApi } from '../../tasks/shared/todo_api'
import { createPersonWork } from './person_work'
import { idleText, primaryOf, reasonOf, teamButtons, teamSteps, trailWho } from './team_task'
import { createTeamTask } from './team_task_work'

/**
 * The smallest task in the service's format. `more` comes last, so each case can override these
 * fields.
 */
const wire = (more: object) => ({
  id: 5,
  title: '催发货',
  detail: '',
  status: 'open',
  actions: [],
  ...more,
})
/**
 * Fails the test at once if `taskOf` can't read the data, which also spares the callers a null
 * check.
 */
const read = (more: object) => taskOf(wire(more)) ?? expect.fail()

/**
 * Both actions are allowed in the cases that use this, so the labels show what approval changes:
 * while the user can approve, `reject` appears once as 不同意, and 派单 and 退回 are held back.
 */
const waiting = { need_approval: true, actions: ['assign', 'reject'] }
test.each([
  ['a task that the user can approve', { ...waiting, can_approve: true }, '拍板 不同意', 'approve'],
  ['a task that somebody else has to approve', waiting, '派单 退回', 'assign'],
  [
    'an approved task with an owner',
    { ...waiting, approved: true, owner: { name: '许青' } },
    '改派 退回',
    'assign',
  ],
  [
    'a task that can be nudged',
    { actions: ['nudge', 'drop'], can_report: true },
    '催办 回报进展 申请不做',
    null,
  ],
  [
    'a request to drop a task',
    { actions: ['accept', 'claim'], check_kind: 'drop' },
    '同意不做 接单',
    'accept',
  ],
])('task drawer: %s has the buttons $2 (primary: $3)', (_, more, labels, primary) => {
  // The labels follow the order in `teamButtons`, while the primary button follows its own
  // ranking. A task that offers only 催办, 回报进展 and 申请不做 has none, hence the null.
  const buttons = teamButtons(read(more))
  expect([buttons.map(({ label }) => label).join(' '), primaryOf(buttons)]).toEqual([
    labels,
    primary,
  ])
})

// A stage outranks the status: the rejected task has the status `check` but is at 处理. Without
// either match the step is the first, 派单. From 27 February to 2 March 2026 are 3 days.
test.each([
  [
    'a reported task',
    { status: 'in_progress', reported: true, idle_days: 0 },
    '提交',
    '今天有动作',
  ],
  ['a rejected task', { status: 'check', stage: 'rejected', idle_days: 2 }, '处理', '2 天没动作'],
  [
    'a task with only an update time',
    { updated_at: '2026-02-27T10:00:00' },
    '派单',
    '3 天没动作（按最后更新时间算）',
  ],
  ['a new task without dates', { stage: 'new' }, '接手', '停留天数缺数'],
])('task drawer: %s is at the step $2 and shows $3', (_, more, step, idle) => {
  const task = read(more)
  const now = teamSteps(task).find(({ state }) => state === 'process')
  expect([now?.label, idleText(task, '2026-03-02')]).toEqual([step, idle])
})

test('task drawer: the history names who acted, and a request to drop the task shows its reason', () => {
  const drop = { action: 'drop', note: '已经下架', actor: { id: 3, name: '许青' } }
  // The three entries cover an actor with a name, an actor as plain text, and no actor, which
  // falls back to 系统.
  const asks = read({ check_kind: 'drop', timeline: [drop, { actor: '系统任务' }, {}] })
  expect([asks.trail.map(trailWho), reasonOf(asks), reasonOf(asks, false)]).toEqual([
    ['许青', '系统任务', '系统'],
    '已经下架',
    '',
  ])
})

/**
 * Opens a task with faked requests. Each action takes the next entry of `responses`, or succeeds
 * if none is queued, so a test queues only the unusual ones.
 */
function openTask(task: object, dropRequest?: boolean) {
  const { deps, recorded } = createTestDeps()
  const sent: unknown[][] = []
  const responses: ApiResult[] = []
  const send =
    (name: string) =>
    async (...args: unknown[]) => {
      sent.push([name, ...args])
      return responses.shift() ?? okResponse()
    }
  const todos = {
    get: async () => okResponse(wire(task)),
    accept: send('accept'),
    nudge: send('nudge'),
    reject: send('reject'),
    block: send('block'),
  } as unknown as TodoApi
  const model = createTeamTask(5, {
    ...deps,
    todos,
    dropRequest,
    readOnly: () => false,
    changed: () => recorded.push('changed'),
  })
  return { ...model, sent, responses, recorded }
}

test('accepting a task in its drawer shows the result, and reloads if a colleague was faster', async () => {
  const { task, act, responses, recorded, busy } = openTask({}, true)
  // The task hasn't loaded yet, so this click is ignored. If it weren't, the log below would have
  // extra entries.
  act('accept')
  await task.load()
  responses.push(errorResponse(409, '这张单已经验收过'))
  act('accept')
  // The reload is requested before the error is shown. After a success the order is reversed:
  // first the message, then the reload.
  await expect.poll(() => recorded).toEqual(['changed', 'error: 这张单已经验收过'])
  expect(busy.size).toBe(0)
  act('accept')
  await expect.poll(() => recorded.slice(2)).toEqual(['success: 已同意不做', 'changed'])
  responses.push(NO_RESPONSE)
  act('accept')
  // Without a response the action may have worked, so the message names the task and asks the user
  // to check.
  await expect
    .poll(() => recorded.slice(4))
    .toEqual(['error: 「催发货」没有收到回应，可能已经办成，请先核对'])
})

test('after an action in the task drawer, only the same action is disabled until the task has reloaded', async () => {
  const { task, act, sent, busy } = openTask({})
  await task.load()
  const names = () => sent.map(([name]) => name)
  const clickBoth = () => (['accept', 'nudge'] as const).forEach(act)
  // Fires at the first change of the load's `busy`, which is when the reload after the action
  // begins. The sync flush clicks at that very moment, and `once` keeps the end of the reload from
  // clicking again.
  watch(() => task.state.busy, clickBoth, { flush: 'sync', once: true })
  clickBoth()
  // The nudge was ignored because the accept request was still running. During the reload it's the
  // other way round: accept is still disabled, but nudge goes through.
  expect(names()).toEqual(['accept'])
  await expect.poll(() => busy.size).toBe(0)
  expect(names()).toEqual(['accept', 'nudge'])
})

test('rejecting a task or marking it as blocked requires a reason', async () => {
  const { task, act, sent, recorded, state } = openTask({})
  await task.load()
  for (const [action, problem] of [
    ['reject', '写清退回原因'],
    ['block', '写清原因'],
  ] as const) {
    act(action)
    const form = state.work?.form ?? expect.fail()
    // A note of one space has to be refused like an empty one, and no request may appear in `sent`
    // for it.
    form.fields.note = ' '
    await form.save()
    expect(form.refusalOf('note')).toBe(problem)
    form.fields.note = ' 少一张截图 '
    await form.save()
  }
  // The notes arrive without their outer spaces. Blocking wraps the reason in an object with a
  // code, whereas rejecting passes the bare text.
  expect(sent).toEqual([
    ['reject', 5, '少一张截图'],
    ['block', 5, { reason: '少一张截图', reason_code: 'other' }],
  ])
  expect(recorded).toEqual(['success: 已退回', 'changed', 'success: 已记下卡住原因', 'changed'])
})

test('nudging a person asks first, and sends only the tasks that the service allows', async () => {
  const { deps, recorded } = createTestDeps()
  const sent: unknown[] = []
  const item = (id: number, nudge: boolean) => ({ id, title: '催发货', can: { nudge } })
  const { work, nudge } = createPersonWork(7, {
    ...deps,
    scope: { company: 'SH03', source: null, readOnly: false },
    duban: {
      // Only the first task may be nudged, so only id 1 is expected in `sent`.
      person: async () => okResponse({ items: [item(1, true), item(2, false)] }),
      async nudge(ids) {
        sent.push(ids)
        return okResponse({ nudged: 0, skipped: [{ id: 1 }] })
      },
    },
    // Stands for the dialog: it logs the question and confirms at once. `run` resolves to null on
    // success.
    async confirm({ title, run }) {
      recorded.push(title)
      return (await run?.()) === null
    },
    changed: () => recorded.push('changed'),
  })
  // Nothing has loaded yet, so this gives the info message and asks no question.
  await nudge()
  await work.load()
  await nudge()
  expect([sent, recorded]).toEqual([
    [[1]],
    [
      'info: 这个人现在没有可催办的任务',
      '催办 1 件？',
      'success: 后台已催 0 件，跳过 1 件',
      'changed',
    ],
  ])
})
