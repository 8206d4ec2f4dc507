import { afterEach, expect, test, vi } from 'vitest'
import { reactive } from 'vue'
import type { ApiResult } from '../../../../shared/records'
import { okResponse, errorResponse } from '../../../../shared/testing'
import type { Msg } from '../records/message'
import { rawReminder, reminder } from '../records/testing'
import { createReceived } from './received_model'

// Runs after a failed test too, so fake timers do not leak into the next one.
afterEach(() => void vi.useRealTimers())

function open(items: readonly Msg[], loading = false) {
  const requests: { id: number; respond: (result: ApiResult) => void }[] = []
  const revealed: number[] = []
  const pageStore = { focusId: null as number | null, channelsGuide: false }
  // The filters start out set, so that the first test can see `focus` clear them. With a filter
  // left on, the opened message could be hidden from the list.
  const choice = { keyword: 'x', facet: 'type:biz', selectedId: null as number | null, busy: false }
  const messages = reactive({ items, loading })
  // The promise stays open until a test calls `respond`, which makes late and overlapping
  // responses possible.
  const received = createReceived({
    hub: { sameKind: (id) => new Promise((resolve) => requests.push({ id, respond: resolve })) },
    pageStore,
    workspace: {
      state: choice,
      messages: messages as never,
      select: (id) => void (choice.selectedId = id),
    },
    reveal: (id) => void revealed.push(id),
  })
  return { ...received, requests, revealed, pageStore, choice, messages }
}

test('opening a message from another screen selects and reveals it, and closes the drawer and settings', async () => {
  const { pageStore, focus, choice, revealed, requests, state, expand } = open([
    reminder(1),
    reminder(2),
  ])
  // Opens the drawer and the settings first, so that the null values at the end prove that `focus`
  // has closed them.
  expand(reminder(1))
  state.settings = 'plain'
  pageStore.focusId = 2
  await focus()
  expect(choice).toMatchObject({ keyword: '', facet: 'all', selectedId: 2 })
  expect({ revealed, requests, focusId: pageStore.focusId }).toEqual({
    revealed: [2],
    requests: [],
    focusId: null,
  })
  expect(state).toMatchObject({ expanded: null, settings: null })
})

test('an open drawer follows the selection in the list', () => {
  const { state, choice, select, expand, closeDrawer } = open([reminder(1), reminder(2)])
  select(reminder(1))
  expect(state.expanded).toBe(null)
  expand(reminder(1))
  select(reminder(2))
  expect([state.expanded?.id, choice.selectedId]).toEqual([2, 2])
  closeDrawer()
  select(reminder(1))
  expect([state.expanded, choice.selectedId]).toEqual([null, 1])
})

test.each([
  [
    'is selected once the list has loaded',
    (messages: { loading: boolean; items: readonly Msg[] }) => {
      Object.assign(messages, { loading: false, items: [reminder(7)] })
    },
    [[7], 0],
  ],
  ['is requested separately after 3 seconds', () => vi.advanceTimersByTime(3000), [[], 1]],
])('a message opened while the list is loading %s', async (_, then, outcome) => {
  vi.useFakeTimers()
  const { pageStore, focus, requests, revealed, messages } = open([], true)
  pageStore.focusId = 7
  void focus()
  // The list may take up to 3000 ms, so no request is allowed after 2000. The second case then
  // advances another 3000, to 5000 in all, which passes the limit.
  await vi.advanceTimersByTimeAsync(2000)
  expect(requests).toEqual([])
  then(messages)
  // Advances no time but lets the watcher and the awaited steps of `focus` finish before the
  // result is checked.
  await vi.advanceTimersByTimeAsync(0)
  expect([revealed, requests.length]).toEqual(outcome)
})

test('a message that the list lacks is fetched and shown in the drawer, or reported as unavailable', async () => {
  const { pageStore, focus, requests, state } = open([])
  pageStore.focusId = 7
  const first = focus()
  // The same id is already pending, so this call returns at once and sends no second request.
  void focus()
  expect(requests).toHaveLength(1)
  // The response also contains reminder 6, which shows that the message is picked by its id and
  // not by its position.
  requests[0]?.respond(okResponse({ items: [rawReminder(6), rawReminder(7)] }))
  await first
  expect(state).toMatchObject({ expanded: { id: 7 }, showsText: true, notice: '' })

  // A failed request, a list without message 8 and a response without a list all end in the same
  // notice. `focusId` is cleared each time, so the same message can be opened again.
  for (const response of [
    errorResponse(404),
    okResponse({ items: [rawReminder(6)] }),
    okResponse({}),
  ]) {
    pageStore.focusId = 8
    const next = focus()
    requests.at(-1)?.respond(response)
    await next
    expect([state.notice, pageStore.focusId]).toEqual([
      '这条消息暂时取不到，可能已无权查看，请刷新后重试',
      null,
    ])
  }
})

test('if another person signs in while a message is being fetched, the message is fetched again', async () => {
  const { pageStore, focus, focusAgain, changeScope, requests, state } = open([])
  pageStore.focusId = 7
  const pending = focus()
  // Sends the second request before the first is answered. The first response then belongs to an
  // outdated turn, and its old title must not reach the drawer.
  const again = focusAgain()
  requests[0]?.respond(okResponse({ items: [rawReminder(7, { title: '旧' })] }))
  await pending
  const { expanded } = state
  expect({ expanded, focusId: pageStore.focusId, requestCount: requests.length }).toEqual({
    expanded: null,
    focusId: 7,
    requestCount: 2,
  })
  requests[1]?.respond(okResponse({ items: [rawReminder(7)] }))
  await again
  expect([state.expanded?.id, pageStore.focusId]).toEqual([7, null])

  // `focusId` is null by now, so changing the scope closes the drawer without a third request.
  await changeScope()
  expect([state.expanded, requests.length]).toEqual([null, 2])
})
