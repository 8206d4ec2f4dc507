/*
 * Runs the goals model and the two goal forms against mocked plan requests, and checks what they
 * show, send and report. The model tests call `open` for a fresh model, then `load`, and then act
 * on the goals that `first` or `model.all` returns. A test makes a single request fail by queuing
 * one error response on a mock, after which the mock answers normally again. Milestone drafts are
 * shared by all models, so the stores are reset after each test. The form tests at the end need no
 * model and compare the complete list of requests.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { unsentTexts } from '../../../base/leave_guards'
import { createTestDeps, personOf } from '../../../base/model_kit/testing'
import { resetStores } from '../../../base/resets'
import type { Goal } from '../records/goal'
import { createGoalForm, createProgressForm } from './goal_forms'
import { nextStep } from './goal_steps'
import { createGoals } from './goals_model'

/**
 * Both are below 50 %, so the slowest goal has to be picked by comparing them: 20 is less than 40.
 */
const GOALS = [
  { id: 1, title: '降退款', status: 'active', progress: 40, target_date: '2026-04-01' },
  { id: 2, title: '新客户', status: 'active', progress: 20 },
]
/**
 * One completed and two open milestones. The open one that is due first comes last, so taking the
 * first open one would give the wrong next step.
 */
const STEPS = [
  { id: 11, title: '列款', status: 'completed', target_date: null },
  { id: 12, title: '改包装', status: 'pending', target_date: '2026-03-20' },
  { id: 13, title: '改说明', status: 'pending', target_date: '2026-03-10' },
]

// Drafts live in a map outside the model. Without the reset, text typed in one test would still
// count as unsent in the next.
afterEach(resetStores)

/**
 * Goal 1 gets the three milestones and goal 2 an empty list. Each call builds a new model with its
 * own mocks, but the drafts are shared.
 */
function open(me = personOf('operator')) {
  const { deps, recorded, saved } = createTestDeps(me)
  const done = () => Promise.resolve(okResponse({}))
  const plans = {
    goals: vi.fn(() => Promise.resolve(okResponse({ items: GOALS }))),
    goal: vi.fn((id: number | string) =>
      Promise.resolve(okResponse({ milestones: id === 1 ? STEPS : [] })),
    ),
    goalStats: vi.fn(() => Promise.resolve(okResponse({ avg_progress: 33.3333 }))),
    deleteGoal: vi.fn(done),
    addMilestone: vi.fn(done),
    setMilestoneStatus: vi.fn(done),
    deleteMilestone: vi.fn(done),
  }
  const model = createGoals({
    ...deps,
    plans,
    // Acts as a user who confirms at once: it runs the question's action and resolves to true if
    // that returns null, which stands for success. A failure text gives false.
    ask: async ({ run }) => (await run?.()) === null,
  })
  // The summary needs both loads: the milestone counts come from `goals` and the average from
  // `average`.
  const load = () => Promise.all([model.goals.load(), model.average.load()])
  // Reads the entry anew on each call, because a change to a milestone replaces the goal's entry
  // instead of altering it. An entry kept from before would show the old status.
  const first = () => {
    const [entry] = model.all
    if (!entry) throw new Error('no goal')
    return entry
  }
  return { model, plans, load, first, recorded, saved }
}

test('the goals screen sums up progress and milestones, and exports the milestones', async () => {
  const { model, load, first, saved, recorded } = open()
  // Before the first load the counts are null rather than 0, so that unknown isn't mistaken for
  // none.
  expect([model.summary, model.averageText, model.done]).toEqual(['正在取目标。', null, null])
  await load()
  expect(model.summary).toBe(
    '2 个目标平均进度 33.3333%：里程碑已完成 1 个、未完成 2 个；「新客户」进度最慢，只有 20%。',
  )
  // 2026-03-10 comes before 2026-03-20, and the completed milestone without a date is left out.
  expect(nextStep(first())?.title).toBe('改说明')
  model.exportRows()
  // Skips the file name and the header row. Completed milestones are exported too, in the order of
  // the response.
  expect(saved[0]?.slice(2)).toEqual([
    ['列款', '降退款', '本人', '计划日未填', '已完成'],
    ['改包装', '降退款', '本人', '2026-03-20', '未完成'],
    ['改说明', '降退款', '本人', '2026-03-10', '未完成'],
  ])
  // Goal 2 has loaded but has no milestones, so the export reports an empty range instead of a
  // failure.
  model.state.selected = 2
  model.exportRows()
  expect(recorded.at(-1)).toBe('info: 这个范围里还没有可导出的里程碑')
})

test('milestones that failed to load count as unknown, and a failed reload keeps the loaded ones', async () => {
  const { model, plans, load } = open()
  // Fails one milestone request of the first load. That goal has no earlier milestones to fall
  // back on, so the totals over all goals are unknown.
  plans.goal.mockResolvedValueOnce(errorResponse(500))
  await load()
  expect(model.goals.state.text).toBe('里程碑：数据服务暂时不可用')
  expect([model.done, model.open]).toEqual([null, null])
  await load()
  expect([model.done, model.open]).toEqual([1, 2])
  // The same failure after a successful load: the goal keeps the milestones from that load, so the
  // counts stay at 1 and 2 while the state becomes partial.
  plans.goal.mockResolvedValueOnce(errorResponse(500))
  await load()
  expect(model.goals.state.kind).toBe('partial')
  expect([model.done, model.open]).toEqual([1, 2])
})

test('completing a milestone shows at once, and a refused request leaves it open', async () => {
  const { model, plans, load, first, recorded } = open()
  await load()
  const step = first().steps?.[1]
  if (!step) throw new Error('no step')
  // Refuses just the first request. The count stays at 1 after it and rises to 2 after the second.
  plans.setMilestoneStatus.mockResolvedValueOnce(errorResponse(404, '它已经删掉了'))
  await model.toggle(first().goal, step)
  expect(model.done).toBe(1)
  // `step` is still the object read before the first attempt, with the status 'pending', so this
  // asks for 'completed' again.
  await model.toggle(first().goal, step)
  expect(model.done).toBe(2)
  expect(plans.setMilestoneStatus).toHaveBeenLastCalledWith(1, 12, 'completed')
  expect(recorded).toEqual(['error: 状态没改成（它已经删掉了）', 'success: 已标完成'])
})

test('each goal has its own draft of a new milestone, which is cleared once it is saved', async () => {
  const { model, plans, load, first } = open()
  await load()
  const { goal } = first()
  const other = model.all[1]?.goal ?? goal
  // The draft is empty, so this sets the problem text on that goal's draft and sends nothing.
  await model.addStep(other)
  expect(model.draftOf(other).problem).toBe('请填写里程碑标题')
  Object.assign(model.draftOf(goal), { title: ' 试发 ' })
  expect(model.draftOf(other)).toMatchObject({ title: '' })
  expect(model.draftOf(goal)).toMatchObject({ title: ' 试发 ', problem: '' })
  plans.addMilestone.mockResolvedValueOnce(errorResponse(422, '太多了'))
  await model.addStep(goal)
  // After a refusal the title stays exactly as typed, spaces included, so that the user can try
  // again.
  expect(model.draftOf(goal)).toMatchObject({
    title: ' 试发 ',
    problem: '里程碑没添加成（太多了）',
  })
  await model.addStep(goal)
  // The title is trimmed for the request, and the empty date is sent as null.
  expect(plans.addMilestone).toHaveBeenLastCalledWith(1, { title: '试发', target_date: null })
  expect(model.draftOf(goal)).toMatchObject({ title: '', problem: '' })
})

test('a half-typed milestone survives leaving the screen, and counts as unsent text', async () => {
  const { model, load, first } = open()
  await load()
  model.draftOf(first().goal).title = '试发'
  // The second model hasn't loaded anything. It finds the draft because drafts are looked up by
  // goal id in the shared map.
  expect(open().model.draftOf(first().goal).title).toBe('试发')
  expect(unsentTexts()).toEqual(['写了一半的里程碑'])
})

test('deleting a goal closes its drawer and discards its half-typed milestone', async () => {
  const { model, load, first } = open()
  await load()
  model.show(1)
  expect(model.opened?.goal.title).toBe('降退款')
  model.draftOf(first().goal).title = '试发'
  // `ask` confirms at once, so the deletion has finished when this resolves. An abandoned draft
  // left in the map would go on counting as unsent text for a goal that no longer exists.
  await model.remove(first().goal)
  expect(model.opened).toBeNull()
  expect(unsentTexts()).toEqual([])
})

test('milestones cannot be changed while viewing the client as somebody else', async () => {
  const { model, plans, load, first } = open(personOf('operator', { read_only: true }))
  await load()
  const { goal, steps } = first()
  for (const step of steps ?? [])
    await Promise.all([model.toggle(goal, step), model.removeStep(goal, step)])
  // A title is filled in so that an empty one can't be the reason why nothing is sent.
  model.draftOf(goal).title = '试发'
  await model.addStep(goal)
  expect(plans.setMilestoneStatus).not.toHaveBeenCalled()
  expect(plans.deleteMilestone).not.toHaveBeenCalled()
  expect(plans.addMilestone).not.toHaveBeenCalled()
})

// Each case has the typed progress, the chosen status and the expected request body. A null body
// means that the form refuses the input and sends nothing.
test.each([
  [
    'an active goal at 100 % is sent without a status',
    '100',
    'active',
    { progress: 100, target_date: null },
  ],
  [
    'a paused goal at 100 % stays paused',
    '100',
    'paused',
    { progress: 100, status: 'paused', target_date: null },
  ],
  [
    'an active goal at 80 % is sent with its status',
    '80',
    'active',
    { progress: 80, status: 'active', target_date: null },
  ],
  [
    'an empty field counts as 0 %',
    '',
    'active',
    { progress: 0, status: 'active', target_date: null },
  ],
  ['a fraction is refused', '50.5', 'active', null],
  ['a negative number is refused', '-1', 'active', null],
  ['more than 100 % is refused', '101', 'active', null],
])('saving the progress of a goal: %s', async (_, progress, status, body) => {
  // Serves as both the create and the update request, so a goal that was created by mistake would
  // show up in the calls compared below.
  const updateGoal = vi.fn(() => Promise.resolve(okResponse({})))
  const { deps } = createTestDeps()
  const goal = { ...GOALS[0], description: '', category: '', priority: '', completed_at: null }
  const { form } = createProgressForm(goal as Goal, {
    ...deps,
    plans: { updateGoal, createGoal: updateGoal },
  })
  // `GOALS[0]` has a target date; setting `date` to null clears it, hence `target_date: null` in
  // each expected body.
  Object.assign(form.fields, { progress, status, date: null })
  await form.save()
  // Comparing the whole list also catches a second request, and any request at all for refused
  // input.
  expect(updateGoal.mock.calls).toEqual(body ? [[1, body]] : [])
  expect(form.refusalOf('progress')).toBe(body ? '' : '进度只能是 0 到 100 的整数')
})

test('a new goal needs a title, which is trimmed', async () => {
  const createGoal = vi.fn(() => Promise.resolve(okResponse({})))
  const { deps } = createTestDeps()
  const form = createGoalForm({ ...deps, plans: { createGoal, updateGoal: createGoal } })
  form.fields.title = '  '
  await form.save()
  expect(form.refusalOf('title')).toBe('请填写目标标题')
  Object.assign(form.fields, { title: ' 降退款 ', description: ' 先看尺寸 ' })
  await form.save()
  // The single entry shows that the attempt with a blank title sent nothing. Only the title is
  // trimmed; the description keeps its spaces.
  expect(createGoal.mock.calls).toEqual([
    [
      {
        title: '降退款',
        category: 'work',
        priority: 'medium',
        description: ' 先看尺寸 ',
        target_date: null,
      },
    ],
  ])
})
