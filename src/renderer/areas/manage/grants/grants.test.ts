/*
 * Tests the upload grants model against fake services, from the rows it offers to the requests and
 * toasts that result. `openGrants` builds a model with three people and records what is sent, what
 * the user is asked and which toasts appear. The tests then grant or revoke through the model and
 * compare those records. The rows can be checked too, because the fake service answers just one
 * read of the grants.
 */
import { expect, test } from 'vitest'
import { createTestDeps, personOf } from '../../../base/model_kit/testing'
import type { Question } from '../../../kit/dialogs/confirm'
import { dataResponse, grantWire, manageResponses } from '../records/testing'
import { createGrants } from './grants_model'

/**
 * The order matters, as `openGrants` takes the rows by position. The second person has a grant and
 * a disabled account, which shows that such a grant can still be revoked.
 */
const GRANTS = [
  grantWire({ person_id: 1, name: '程小溪' }),
  grantWire({ person_id: 2, name: '周橙', granted: true, status: 'disabled' }),
  grantWire({ person_id: 3, name: '林一诺', status: 'disabled' }),
]

async function openGrants(reply: unknown, status = 200, role = 'hq') {
  const { deps, recorded: toasts, world } = createTestDeps(personOf(role))
  const sent: string[] = []
  // Records the request at once, before its response, so a test can also prove that nothing was
  // sent.
  const send = (what: string) => (id: number) => {
    sent.push(`${what} ${id}`)
    return Promise.resolve(dataResponse(reply, status))
  }
  const questions: Question[] = []
  const lists = manageResponses({ grants: GRANTS })
  let reads = 0
  const model = createGrants({
    ...deps,
    // Only the first request gets a response, so that later changes of the rows come from the model
    // itself.
    manage: {
      ...lists,
      grants: () => (reads++ === 0 ? lists.grants() : new Promise(() => undefined)),
    },
    uploads: { grant: send('grant'), revoke: send('revoke') },
    ask(question) {
      // The question is kept but not confirmed. A test confirms it by calling `run` itself.
      questions.push(question)
      return Promise.resolve(false)
    },
  })
  await model.refresh()
  const [ungranted, granted, disabled] = model.shownGrants
  if (!ungranted || !granted || !disabled) throw new Error('no grants')
  return { model, sent, toasts, world, ungranted, granted, disabled, questions }
}

test('the right to upload orders is granted at once, and revoked after a confirmation', async () => {
  const { model, sent, toasts, ungranted, granted, disabled, questions } = await openGrants({
    changed: true,
  })
  expect([ungranted, granted, disabled].map(model.disabledReasonOf)).toEqual([
    null,
    null,
    '账号停用，不能授权',
  ])
  // Both calls start together. The second stops at the check for an active account, before `busy`
  // matters, so only 'grant 1' is sent.
  await Promise.all([ungranted, disabled].map(model.grant))
  await model.revoke(granted)
  expect(sent).toEqual(['grant 1'])
  // Null means that there is no failure to report. Calling `run` is what sends 'revoke 2'; asking
  // alone sent nothing.
  expect(await questions[0]?.run?.()).toBeNull()
  expect(sent).toEqual(['grant 1', 'revoke 2'])
  expect(model.shownGrants.map((row) => row.granted)).toEqual([true, false, false])
  expect(toasts).toEqual([
    'success: 已授权「程小溪」使用订单上传',
    'success: 已取消「周橙」的订单上传授权',
  ])
})

test.each([
  ['an existing grant', { changed: false }, 200, 'success: 「程小溪」已有订单上传授权'],
  ['a malformed response', null, 200, 'error: 数据服务暂时不可用，收到的数据不完整，请稍后刷新'],
  ['a missing feature', null, 404, 'error: 这项功能还没开通'],
])('granting the right to upload orders reports %s', async (_, reply, status, text) => {
  // `changed: false` still counts as a success with its own text, while a body without a boolean
  // `changed` is reported as malformed.
  const { model, toasts, ungranted } = await openGrants(reply, status)
  await model.grant(ungranted)
  expect(toasts).toEqual([text])
})

test("the result of a grant isn't shown to the next person, and an operator can't grant anything", async () => {
  const changing = await openGrants({ changed: true })
  // Not awaited, so that the person changes while the request is under way. The model has already
  // remembered who started it.
  const done = changing.model.grant(changing.ungranted)
  changing.world.me = personOf('boss', { person_no: 'P2' })
  await done
  expect(changing.toasts).toEqual([])

  const looking = await openGrants({ changed: true }, 200, 'operator')
  await looking.model.grant(looking.ungranted)
  expect(looking.sent).toEqual([])
  expect(looking.model.disabledReasonOf(looking.ungranted)).toBe('没有权限修改授权')
})
