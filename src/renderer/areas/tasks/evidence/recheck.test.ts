/*
 * Checks how raw recheck nodes turn into cell texts and totals, how closed tasks are grouped, and
 * where feedback and step states come from. Nodes pass through `recheckNodesOf` first, so the
 * normalizing of labels is tested along with the functions that read them.
 */
import { expect, test } from 'vitest'
import { sampleTask } from '../action/testing'
import {
  closeCategoryOf,
  closeWayTextOf,
  employeeFeedbackOf,
  endedTreeGroupsOf,
  recheckCellOf,
  recheckNodesOf,
  recheckSummaryOf,
  stepStatesOf,
} from './recheck'

const nodes = (...all: readonly (readonly [day: number, label: string, due?: string])[]) =>
  recheckNodesOf({
    nodes: all.map(([recheck_day, verdict_label, due_date]) => ({
      recheck_day,
      verdict_label,
      due_date,
    })),
  })

// Day 7 after 2024-05-01 is 2024-05-08, the day used as today. A node without a due date gives a
// dash, but with no node at all the date is counted from `doneAt`, so the recheck is already due.
test.each([
  ['two equal verdicts', nodes([7, '有效'], [7, 'effective']), '见效'],
  ['two different verdicts', nodes([7, '见效'], [7, '变差']), '多条结论'],
  ['an unknown verdict', nodes([7, 'inconclusive']), '无法判断'],
  ['no verdict yet but due today', nodes([7, '待回查', '2024-05-08']), '待回查'],
  ['no verdict and no due date', nodes([7, '待回查']), '—'],
  ['no recheck data', [], '待回查'],
])('a recheck day with %s shows $2', (_, all, state) => {
  const task = { id: 1, doneAt: '2024-05-01', nodes: all }
  expect(recheckCellOf(task, 7, '2024-05-08')).toBe(state)
})

test('the recheck summary ignores rechecks without a verdict', () => {
  // 待回查 is stored as an empty label and drops out. The other three give one verdict of each kind,
  // as 说不清 is in neither list of known verdicts.
  const all = nodes([7, '见效'], [14, '待回查'], [28, '没效果'], [28, '说不清'])
  expect(recheckSummaryOf([{ id: 1, doneAt: '', nodes: all }])).toEqual({
    due: 3,
    effective: 1,
    ineffective: 1,
    unknown: 1,
  })
})

test('ended tasks are grouped by how they were closed, and the groups are disabled if no task says so', () => {
  const unknown = { closeWay: '', closeWayLabel: '' }
  const system = { ...unknown, closeWay: 'system' }
  const accepted = { ...unknown, closeWayLabel: '验收通过' }
  expect([closeWayTextOf(system), closeCategoryOf(system)]).toEqual(['系统自动关闭', 'auto'])
  expect([closeWayTextOf(unknown), closeCategoryOf(accepted)]).toEqual(['—', 'accept'])
  const counts = (...tasks: (typeof unknown)[]) =>
    endedTreeGroupsOf(tasks).map(({ count, disabled }) => (disabled ? 'off' : count))
  // The order is all, done, accept, drop, auto. The task without a category counts only in the
  // first, so the groups add up to 2 of 3.
  expect(counts(system, accepted, unknown)).toEqual([3, 0, 1, 0, 1])
  expect(counts(unknown)).toEqual([1, 'off', 'off', 'off', 'off'])
})

test('employee feedback is the last work note or else the drop reason, and a blocked task marks its step as an error', () => {
  // The reject note is no employee step and the later report note is blank, so the search goes
  // back to the submission.
  const { trail } = sampleTask({
    timeline: [
      { action: 'submit', note: '换了箱子' },
      { action: 'report', note: ' ' },
      { action: 'reject', note: '重拍' },
    ],
  })
  expect([employeeFeedbackOf(trail, '缺货'), employeeFeedbackOf([], ' 缺货 ')]).toEqual([
    '换了箱子',
    '缺货',
  ])
  expect(stepStatesOf('blocked')[1]).toBe('error')
})
