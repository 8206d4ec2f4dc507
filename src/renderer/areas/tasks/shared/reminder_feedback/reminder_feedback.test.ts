/*
 * Tests the feedback on reminders and the reading of its summary against a fake service. `open`
 * builds the feedback with a chosen response and chosen switches, loads the switches, and returns
 * the recorded requests and toasts. The tests then pick menu choices by key, as the feedback
 * button would, and compare what was sent and shown.
 */
import { expect, test } from 'vitest'
import type { ApiResult } from '../../../../../shared/records'
import { okResponse, errorResponse } from '../../../../../shared/testing'
import { createTestDeps } from '../../../../base/model_kit/testing'
import { createReminderFeedback, reminderFailure } from './reminder_feedback'
import { parseReminderSummary } from './reminder_summary'

const SAVED = okResponse({ id: 5, created_at: '2026-03-02T10:00:00Z' })

async function open(
  response: ApiResult = SAVED,
  features: ApiResult = okResponse({ feedback_enabled: true }),
) {
  const { deps, recorded } = createTestDeps()
  const sent: unknown[] = []
  const feedback = createReminderFeedback({
    ...deps,
    readOnly: () => false,
    workbench: {
      features: () => Promise.resolve(features),
      reminderFeedback(body) {
        sent.push(body)
        return Promise.resolve(response)
      },
    },
  })
  // Loaded before any test goes on, so that the disabled reason reflects the given switches.
  await feedback.features.load()
  // Runs a choice from the menu of list 3, or of one of its rows. A key that isn't in the menu
  // does nothing, because of the optional calls.
  const choose = (key: string, row?: number) =>
    feedback
      .actionFor({ list: 3, about: '催发货', ...(row !== undefined && { row }) })
      .choices?.find((choice) => choice.key === key)
      ?.run?.()
  return { feedback, choose, sent, recorded }
}

test('feedback on a row is sent at once, while a suggestion needs a text first', async () => {
  const { feedback, choose, sent, recorded } = await open()
  await choose('drop', 9)
  // Sends nothing yet: it only puts a form into `feedback.suggestion`.
  await choose('suggest')
  const form = feedback.suggestion?.form
  await form?.save()
  expect(form?.state.problem).toBe('请写一句建议')
  if (form) form.fields.reason = ' 合并成一条 '
  await form?.save()
  // Two requests for three attempts, as the save with a blank reason never reached the service.
  // The suggestion has no row, so its scope is `category` and `theme_row_id` is left out; its
  // reason is trimmed.
  expect(sent).toEqual([
    { theme_list_id: 3, theme_row_id: 9, scope: 'row', choice: 'drop', reason: '' },
    { theme_list_id: 3, scope: 'category', choice: 'suggest', reason: '合并成一条' },
  ])
  expect([recorded, form?.state.open]).toEqual([
    ['success: 已记录：不要', 'success: 已记录：建议'],
    false,
  ])
})

test('feedback without an id in the response is an error, and a 404 means a missing list or feature', async () => {
  // The response counts as ok, but lacks the time of saving and a usable id, so it must not be
  // reported as a success.
  const { choose, recorded } = await open(okResponse({ id: 0 }))
  await choose('keep')
  expect(recorded).toEqual(['error: 后台未返回保存结果，请刷新核对'])
  // Both failures have status 404. Only the first has an error text that mentions a list, which
  // tells a missing list from a missing feature.
  expect([errorResponse(404, '清单不存在'), errorResponse(404)].map(reminderFailure)).toEqual([
    '这份清单或这一行不可见，请刷新后重试',
    '提醒反馈功能还没开通',
  ])
})

test('the feedback button is disabled, with the reason, while feedback is switched off', async () => {
  const { feedback } = await open(SAVED, okResponse({ feedback_enabled: false }))
  expect(feedback.actionFor({ list: 3, about: '催发货' }).disabledReason).toBe('反馈暂未开通')
})

/**
 * A valid row, with one suggestion for a count of 1 and a company name that is null but present.
 * Each case below breaks one of these rules.
 */
const summaryRow = (more: object = {}) => ({
  category: 'goods_handling',
  company_id: 'SH03',
  company_name: null,
  keep: 2,
  drop: 0,
  suggest: 1,
  suggestions: [
    { id: 1, reason: '合并', scope: 'row', person_name: '程小溪', created_at: '2026-03-02' },
  ],
  ...more,
})

test.each([
  ['more suggestions than counted', [summaryRow({ suggest: 0 })]],
  ['no field for the company name', [summaryRow({ company_name: undefined })]],
  ['the same company and category twice', [summaryRow(), summaryRow()]],
])('a reminder summary with %s is rejected', (_, items) => {
  expect(parseReminderSummary({ items })).toBeNull()
  // The unchanged row is accepted, which shows that the rejection comes from the change in each
  // case.
  expect(parseReminderSummary({ items: [summaryRow()] })).toMatchObject([{ keep: 2, drop: 0 }])
})
