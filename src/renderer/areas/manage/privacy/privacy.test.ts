/*
 * Checks how raw privacy requests turn into deadlines, averages and available actions, and how the
 * model settles them by export, erasure or rejection. The pure helpers are fed through
 * `privacyListOf`, so they run on parsed records. The model tests start from `openRequests`, which
 * builds a model on fake service calls, loads its list and returns the logs of what was sent,
 * saved, asked and shown. Erasing goes through a check that yields a token, so those tests depend
 * on the order of check and confirmation.
 */
import { expect, test } from 'vitest'
import type { ApiResult } from '../../../../shared/records'
import { NO_RESPONSE } from '../../../../shared/testing'
import { createTestDeps, personOf } from '../../../base/model_kit/testing'
import { MAYBE_DONE } from '../../../base/requests/write_failure'
import type { Question } from '../../../kit/dialogs/confirm'
import { dataResponse } from '../records/testing'
import { createPrivacy } from './privacy_model'
import { averageDays, deadlineOf, privacyListOf, waysToSettle } from './privacy_requests'

/**
 * Midnight UTC is 08:00 in Shanghai, so the date is the same in both zones. Fifteen days later the
 * term ends at 2024-05-16T00:00:00Z, which the cases below step around.
 */
const CREATED = '2024-05-01T00:00:00Z'
const read = (...items: readonly object[]) => {
  const { requests } = privacyListOf({ items }) ?? { requests: [] }
  return requests
}

// Part days round up on both sides of the end: twelve hours left count as 1 day, and one second
// late counts as 1 day overdue. The exact end is still in time.
test.each([
  ['2024-05-10T00:00:00Z', '剩 6 天', false],
  ['2024-05-15T12:00:00Z', '剩 1 天', false],
  ['2024-05-16T00:00:00Z', '今天到期', false],
  ['2024-05-16T00:00:01Z', '已超期 1 天', true],
])('at %s, an open privacy request of 2024-05-01 shows %s', (now, note, isOver) => {
  const [open, handled, unknown] = read(
    { status: 'pending', created_at: CREATED },
    { status: 'done', created_at: CREATED },
    { status: 'pending', created_at: 'lately' },
  )
  // Unparsable entries would be dropped from the list and shift the rest, so a missing one stops
  // the test here. The check also narrows the types.
  if (!open || !handled || !unknown) throw new Error('test data not parsed')
  expect(deadlineOf(open, Date.parse(now))).toEqual({ day: '2024-05-16', note, isOver })
  // A handled request has no note and is not over, even when the case's time is past the term.
  expect(deadlineOf(handled, Date.parse(now))).toMatchObject({ note: '', isOver: false })
  expect(deadlineOf(unknown, Date.parse(now))).toBeNull()
})

test('the average handling time ignores requests that were handled before they were made', () => {
  const handled = (at: string) => ({ status: 'done', created_at: CREATED, handled_at: at })
  const requests = read(
    handled('2024-05-03T00:00:00Z'),
    handled('2024-05-04T12:00:00Z'),
    handled('2024-04-01T00:00:00Z'),
  )
  // The spans are 2 and 3.5 days; the third is negative and dropped. 5.5 / 2 = 2.75, which rounds
  // to 2.8.
  expect(averageDays(requests)).toBe(2.8)
  expect(averageDays([])).toBeNull()
  // The count sent by the service (5) wins over the single open request in the items.
  expect(privacyListOf({ items: [{ status: 'pending' }], pending: 5 })?.open).toBe(5)
})

test.each([
  [
    'an open export request can be completed or rejected',
    { kind: 'export', status: 'pending' },
    ['export', 'reject'],
  ],
  [
    'an open erasure request can be completed or rejected',
    { kind: 'erase', status: 'pending' },
    ['erase', 'reject'],
  ],
  [
    'an open request of an unknown kind can only be rejected',
    { kind: 'correct', status: 'pending' },
    ['reject'],
  ],
  ['a handled request has no actions', { kind: 'erase', status: 'done' }, []],
])('%s', (_, request, ways) => {
  // One request goes in, so the expected value is a list holding one list of actions. The order
  // matters: the wanted action comes before the rejection.
  expect(read(request).map(waysToSettle)).toEqual([ways])
})

/**
 * Opens a model whose list holds one pending export request with id 7. `replies` sets the answers
 * of the fake service; an action without one succeeds with an empty object.
 */
async function openRequests(
  replies: Partial<Record<'download' | 'check' | 'erase', ApiResult>> = {},
) {
  const { deps, recorded: toasts, saved } = createTestDeps(personOf('platform_admin'))
  const sent: unknown[][] = []
  // An object rather than a number, so that callers see reloads that happen after this function
  // has returned.
  const reads = { count: 0 }
  const reply =
    (what: 'download' | 'check' | 'erase' | 'reject') =>
    (...fields: unknown[]) => {
      // The call is logged before it is answered, as the action's name followed by its arguments,
      // such as ['erase', 7, 't'].
      sent.push([what, ...fields])
      return Promise.resolve((what !== 'reject' && replies[what]) || dataResponse({}))
    }
  const questions: Question[] = []
  const items = [{ id: 7, person_name: '林一诺', kind: 'export', status: 'pending' }]
  const model = createPrivacy({
    ...deps,
    requests: {
      list() {
        reads.count += 1
        return Promise.resolve(dataResponse({ items }))
      },
      download: reply('download'),
      check: reply('check'),
      erase: reply('erase'),
      reject: reply('reject'),
    },
    ask(question) {
      // Agrees without calling the question's `run`, so the tests start that step themselves.
      questions.push(question)
      return Promise.resolve(true)
    },
  })
  await model.list.load()
  const [request] = model.shown
  if (!request) throw new Error('no request')
  return { model, request, sent, toasts, saved, questions, reads }
}

test('exporting personal data saves a file, and a failed download is reported and reloads the list', async () => {
  const good = await openRequests({ download: dataResponse(new Uint8Array([1])) })
  await good.model.exportData(good.request)
  // `run` resolves to null on success and to a text to show on failure.
  expect(await good.questions[0]?.run?.()).toBeNull()
  expect(good.saved).toEqual([['个人数据_林一诺.json', new Uint8Array([1])]])
  // The service may have settled the request although the download failed, so the list is reloaded.
  for (const download of [dataResponse({}), dataResponse(null, 502)]) {
    // The first reply succeeds but holds no bytes, the second is an error status. The request id
    // is the same as above and unsaved files are shared by all models, so these downloads run only
    // because the first file was removed once saved.
    const bad = await openRequests({ download })
    await bad.model.exportData(bad.request)
    expect(await bad.questions[0]?.run?.()).not.toBeNull()
    // One read comes from `openRequests`, the other from the reload after the failure.
    expect(bad.reads.count).toBe(2)
  }
})

test('personal data are erased only after a check, and changed data require another check', async () => {
  const checked = dataResponse({ preview: '将删除 3 条', confirm_token: 't' })
  const refused = { ...dataResponse(null, 409), error: '数据有变化' }
  const { model, request, sent, toasts } = await openRequests({ check: checked, erase: refused })
  model.erase(request)
  const erasing = model.state.erasing?.work
  // The check is still running, so this confirmation sends nothing. Awaiting it lets the check
  // finish, and the next confirmation then has a token.
  await erasing?.confirm()
  expect(sent).toEqual([['check', 7]])
  await erasing?.confirm()
  expect(sent.at(-1)).toEqual(['erase', 7, 't'])
  expect(erasing?.state.check).toEqual({ kind: 'refused', text: '数据有变化' })
  // After a 409 the check is `refused` and its token is gone, so nothing more is sent.
  await erasing?.confirm()
  expect(sent).toHaveLength(2)
  expect(toasts).toEqual([])

  void erasing?.checkAgain()
  await expect.poll(() => erasing?.state.check.kind).toBe('checked')
  // Not awaited, so the dialog closes while the erasure is under way. Its failure must then appear
  // as a toast, because the dialog can't show it.
  const erased = erasing?.confirm()
  erasing?.close()
  await erased
  expect(toasts).toEqual(['error: 删除个人数据 · 林一诺：数据有变化'])
})

test('an erasure without a response is reported as possibly done', async () => {
  const checked = dataResponse({ preview: '将删除 3 条', confirm_token: 't' })
  const { model, request } = await openRequests({ check: checked, erase: NO_RESPONSE })
  model.erase(request)
  const erasing = model.state.erasing?.work
  // Confirming does nothing until the check has finished, so the test waits for that first.
  await expect.poll(() => erasing?.state.check.kind).toBe('checked')
  await erasing?.confirm()
  expect(erasing?.state.problem).toBe(MAYBE_DONE)
})

test('a privacy request can only be rejected with a reason', async () => {
  const { model, request, sent, toasts } = await openRequests()
  model.reject(request)
  const rejecting = model.state.rejecting?.form
  await rejecting?.save()
  expect(rejecting?.state.problem).toBe('驳回原因必须填')
  if (rejecting) rejecting.fields.note = ' 不属实 '
  await rejecting?.save()
  // The single entry shows that the save with an empty reason never reached the service, and that
  // the note is sent trimmed.
  expect(sent).toEqual([['reject', 7, '不属实']])
  expect(toasts).toEqual(['success: 已驳回'])
})
