/*
 * Drives the plan, shift and move forms through their fields and `save`, with stubs that accept
 * each write. `open` records the name and arguments of a write in `sent`, so the tests compare
 * whole request bodies and prove that a refused form sent nothing. One stub serves both people
 * lists, and a form preselects a person only once its list has been loaded. The expected dates
 * rely on the test clock standing at 2026-03-02.
 */
import { expect, test } from 'vitest'
import { okResponse } from '../../../../shared/testing'
import { createTestDeps } from '../../../base/model_kit/testing'
import { planTaskOf } from '../shared/plan_task'
import type { PlanTask } from '../shared/plan_task'
import { createMoveForm, createPlanForm, createShiftForm } from './plan_forms'

function open() {
  const { deps: screenDeps, recorded } = createTestDeps()
  const sent: unknown[][] = []
  const write =
    (name: string) =>
    (...args: unknown[]) => {
      sent.push([name, ...args])
      return Promise.resolve(okResponse({}))
    }
  // The first entry is the user, so 3 is the expected preselection. Its id arrives as the string
  // '3' and has to become a number.
  const people = () =>
    Promise.resolve(
      okResponse({
        items: [
          { id: 2, name: '顾明岩', person_no: 'P1' },
          { id: '3', name: '孟岩', person_no: 'P3', company_id: 'SH03' },
          { id: 4, name: '许青' },
        ],
      }),
    )
  const plans = {
    createTask: write('own'),
    assignTask: write('assigned'),
    reschedule: write('moved'),
    handOver: write('shift'),
    members: people,
    colleagues: people,
  }
  return { deps: { ...screenDeps, plans }, sent, recorded }
}

test('a new plan item needs a start time, unless it is assigned to a subordinate', async () => {
  const { deps, sent } = open()
  const own = createPlanForm('self', deps)
  // With an end but no start, an own item is refused for the missing start.
  Object.assign(own.form.fields, { title: ' 对账 ', end: '10:00' })
  await own.form.save()
  expect(own.form.refusalOf('start')).toBe('请填写开始时间')

  const assigned = createPlanForm('assign', deps)
  Object.assign(assigned.form.fields, { title: ' 对账 ', category: '  ' })
  await assigned.form.save()
  expect(assigned.form.refusalOf('member')).toBe('请选择派给哪位下属')
  // Loading the list is enough to fill `member`, so the next save goes through without a choice.
  await assigned.members?.load()
  await assigned.form.save()
  // The single entry shows that none of the refused saves sent anything. Unset times are left out
  // of the body, and the blank category is trimmed to ''.
  expect(sent).toEqual([
    [
      'assigned',
      3,
      {
        title: '对账',
        priority: 'medium',
        plan_date: '2026-03-02',
        category: '',
        description: '',
      },
    ],
  ])
})

test('the shift form preselects the first colleague, and only typed input counts as unsaved', async () => {
  const { deps, sent } = open()
  const untouched = createShiftForm(deps, () => undefined)
  await untouched.people.load()
  expect([untouched.form.fields.to, untouched.form.isUnsaved()]).toEqual([3, false])

  const { form, people } = createShiftForm(deps, () => undefined)
  // Input comes before the list here, so the later preselection must not mark the form as saved.
  Object.assign(form.fields, { shift: ' 早班 ', time: '08:30', day: null })
  await people.load()
  expect([form.fields.to, form.isUnsaved()]).toEqual([3, true])
  await form.save()
  expect(form.refusalOf('day')).toBe('请选择日期')
  form.fields.day = '2026-03-02'
  await form.save()
  const handover_at = '2026-03-02T08:30:00+08:00'
  expect(sent).toEqual([
    ['shift', { day: '2026-03-02', shift: '早班', to_person_id: 3, note: '', handover_at }],
  ])
})

test('moving a past plan item proposes today and refuses a past date, and its time can be cleared', async () => {
  const { deps, sent } = open()
  // The past date gives way to today, and the seconds of the planned time are dropped.
  const task = planTaskOf({ id: 7, plan_date: '2026-02-27', planned_time: '09:00:00' }) as PlanTask
  const moved: unknown[] = []
  const { form } = createMoveForm(task, deps, (to) => void moved.push(to))
  expect(form.fields).toEqual({ date: '2026-03-02', start: '09:00', end: '' })
  form.fields.date = '2026-03-01'
  await form.save()
  expect(form.refusalOf('date')).toBe('不能改到过去的日子')
  Object.assign(form.fields, { date: '2026-03-02', start: '' })
  await form.save()
  // Empty times are sent as null, which clears them, and `moved` receives the same body as the
  // service.
  const body = { plan_date: '2026-03-02', planned_time: null, end_time: null }
  expect([sent, moved]).toEqual([[['moved', 7, body]], [body]])
})
