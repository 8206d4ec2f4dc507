/*
 * Takes one feedback form through refusals, a failed request and a successful one. The steps share
 * one `state` and one queue of responses, so their order matters: a refused attempt that still
 * sent a request would use up a response meant for a later step.
 */
import { expect, test } from 'vitest'
import { okResponse, errorResponse } from '../../../../../shared/testing'
import { createTestDeps } from '../../../../base/model_kit/testing'
import { createOpinion } from './opinion'

const ON = { disabledReason: '', aiDisabledReason: '' }

test('task feedback needs a rating, is refused while the feature is disabled, and can be sent again after a failure', async () => {
  const { deps } = createTestDeps()
  const sent: unknown[] = []
  const responses = [errorResponse(500), okResponse()]
  const { state, submit } = createOpinion(7, {
    ...deps,
    workbench: {
      feedback: async (body) => {
        sent.push(body)
        return responses.shift() ?? errorResponse(404)
      },
    },
  })
  const submitAndRead = async (switches = ON) => {
    await submit(switches)
    return [state.notice, state.refused]
  }
  // Set before the switches are tried, because `aiDisabledReason` blocks the form only if a
  // verdict is chosen.
  state.verdict = 'right'
  expect(await submitAndRead({ ...ON, disabledReason: '反馈暂未开通' })).toEqual([
    '反馈暂未开通',
    true,
  ])
  expect(await submitAndRead({ ...ON, aiDisabledReason: 'AI 判断暂未开通' })).toEqual([
    'AI 判断暂未开通',
    true,
  ])
  expect(await submitAndRead()).toEqual(['先点「这条提醒」有没有用', true])
  Object.assign(state, { choice: 'useful', reason: ' 准 ' })
  expect(await submitAndRead()).toEqual(['数据服务暂时不可用', true])
  expect(await submitAndRead()).toEqual(['已记下这条反馈。', false])
  // The reason arrives trimmed. A failure leaves the entries as they were, so both requests have
  // equal bodies, and the three refused attempts sent nothing.
  const body = { todo_id: 7, scope: 'todo', choice: 'useful', ai_verdict: 'right', reason: '准' }
  expect(sent).toEqual([body, body])
})
