/*
 * Checks the dialog for a new task through its form, with a fake API and no rendering. `open`
 * builds a fresh dialog for each call and returns its form together with what was sent and what
 * was recorded. Tests fill in fields, await `save`, then compare the request, the messages and the
 * form's state.
 */
import { expect, test } from 'vitest'
import type { ApiResult } from '../../../../shared/records'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { createTestDeps } from '../../../base/model_kit/testing'
import { createTaskCreation } from './task_creation'

function open(now?: string, response: ApiResult = okResponse({})) {
  const { deps, recorded } = createTestDeps(undefined, now)
  const sent: unknown[] = []
  const todos = {
    create: async (body: unknown) => {
      // Bodies are kept even if the response is an error, so an empty `sent` proves that no
      // request was made.
      sent.push(body)
      return response
    },
  }
  const creation = createTaskCreation({ ...deps, todos, done: () => void recorded.push('reload') })
  creation.open()
  const { task } = creation.state
  if (!task) throw new Error('no dialog was opened')
  return { ...task, sent, recorded }
}

test('a new task needs a title, and clearing the form also removes the chosen due date', async () => {
  const { form, clear, sent, recorded } = open()
  Object.assign(form.fields, { title: ' ', dueDate: '2026-03-03' })
  await form.save()
  expect([form.refusalOf('title'), sent]).toEqual(['请填写任务标题', []])
  clear()
  expect([form.state.problem, form.isUnsaved()]).toEqual(['', false])
  // The expected body has no `due_date` key, because an empty due date is left out instead of
  // being sent as ''.
  form.fields.title = ' 核对价格 '
  await form.save()
  expect(sent).toEqual([{ title: '核对价格', urgency: 'normal' }])
  expect(recorded).toEqual(['success: 已新建任务', 'reload'])
})

test.each([
  [errorResponse(400, '截止日不对'), '截止日不对'],
  [errorResponse(400), '任务没建成，请稍后重试'],
  [errorResponse(503, 'upstream'), '数据服务暂时不可用'],
])(
  'a creation that fails with status $status shows $1 and keeps the title',
  async (response, text) => {
    const { form } = open(undefined, response)
    form.fields.title = '核对价格'
    await form.save()
    expect([form.state.problem, form.state.open, form.fields.title]).toEqual([
      text,
      true,
      '核对价格',
    ])
  },
)

// 00:30 on Monday in Shanghai is still Sunday in UTC, so a day taken from UTC would fail here. On
// Sunday, tomorrow and next Monday are the same date.
test.each([
  ['Monday', '2026-03-02T00:30:00+08:00', ['2026-03-02', '2026-03-03', '2026-03-09']],
  ['Sunday', '2026-03-08T23:30:00+08:00', ['2026-03-08', '2026-03-09', '2026-03-09']],
])('the due dates offered on a %s are today, tomorrow and next Monday', (_, now, days) => {
  expect(open(now).quickDays.map(({ day }) => day)).toEqual(days)
})
