/*
 * Runs the drawer model against a fake hub and checks the order of its effects. `open` builds a
 * drawer whose hub calls, usage events and `changed` callback all append to one `log`, so a single
 * array shows how they interleave, while toasts are recorded apart. A test first calls `show`,
 * because reloading does nothing while no message is shown, and then swaps responses or the
 * signed-in person midway.
 */
import { expect, test } from 'vitest'
import { okResponse, errorResponse } from '../../../../shared/testing'
import { recordToasts } from '../../../base/model_kit/testing'
import { rawReminder, reminder } from '../records/testing'
import { createMsgDrawer, latestOf } from './drawer_model'

const READ = { read_at: '2026-03-02' }

/**
 * `person` is a function, so a test can change who is signed in while a request is pending.
 */
function open(person = () => 'P1') {
  const log: string[] = []
  const { recorded: toasts, toast } = recordToasts()
  // Of these five, only 2, 3 and 5 can be marked together: 1 is urgent and 4 is already read.
  let same = okResponse({
    items: [
      rawReminder(1, { level: 'urgent' }),
      rawReminder(2),
      rawReminder(3),
      rawReminder(4, READ),
      rawReminder(5, { group: 'misc' }),
    ],
  })
  let writes = okResponse()
  const drawer = createMsgDrawer({
    hub: {
      sameKind: async (id) => (log.push(`same ${id}`), same),
      // Id 3 fails whatever `writes` holds, which puts one failure in the middle of a batch.
      markRead: async (id) => (log.push(`read ${id}`), id === 3 ? errorResponse(500) : writes),
      markDone: async (id) => (log.push(`done ${id}`), writes),
    },
    toast,
    track: ({ props }) => void log.push(`open ${props?.category ?? '-'}`),
    changed: () => void log.push('changed'),
    who: person,
  })
  return {
    ...drawer,
    log,
    toasts,
    // The hub reads `same` and `writes` at each call, so a replacement affects only requests made
    // afterwards.
    respondWith: (next: typeof same) => (same = next),
    refuseWrites: () => (writes = errorResponse(403)),
  }
}

test('marking all similar reminders as read skips urgent ones and continues after a failure', async () => {
  const { show, markAllRead, log, toasts } = open()
  await show(reminder(1))
  await markAllRead()
  // The second 'same 1' is the reload after the batch. Reminder 5 is still sent although 3 failed,
  // which gives 2 done, 1 failed and 1 urgent.
  expect(log).toEqual(['same 1', 'read 2', 'read 3', 'read 5', 'same 1', 'changed'])
  expect(toasts).toEqual(['error: 已读 2 条，紧急 1 条需要逐条处理，1 条没标成功，请再点一次'])
})

test('marking similar reminders as read stops when another person signs in', async () => {
  let person = 'P1'
  const { show, markAllRead, log, toasts } = open(() => person)
  await show(reminder(1))
  const pending = markAllRead()
  // The request for reminder 2 is already under way here. Its response ends the batch: 3 and 5
  // aren't sent, and there is no toast, reload or `changed`.
  person = 'P2'
  await pending
  expect([log, toasts]).toEqual([['same 1', 'read 2'], []])
})

test('marking one reminder reloads the drawer, and a failed request shows an error', async () => {
  const { show, mark, log, toasts, refuseWrites } = open()
  await show(reminder(1))
  await mark(reminder(1), 'done')
  refuseWrites()
  await mark(reminder(1), 'read')
  // Nothing follows 'read 1', because a refused write neither reloads the list nor calls
  // `changed`.
  expect(log).toEqual(['same 1', 'done 1', 'same 1', 'changed', 'read 1'])
  expect(toasts).toEqual(['error: 标为已读没成功，请再点一次'])
})

test("a failed reload keeps the drawer's list, and a response after closing the drawer is ignored", async () => {
  const { show, load, same, respondWith } = open()
  await show(reminder(1))
  // The request succeeds but its body has no list, so the text for malformed content appears and
  // the five loaded items stay.
  respondWith(okResponse({ items: null }))
  await load()
  expect([same.state.text, same.state.data?.items.length]).toEqual([
    '同类提醒返回内容不完整，请重试',
    5,
  ])

  // This request is still pending when `show(null)` resets the drawer; its late response must not
  // fill the drawer again.
  const pending = show(reminder(2))
  await show(null)
  await pending
  expect(same.state).toMatchObject({ data: null, busy: false, text: '' })
})

test('unfolded texts stay open when the drawer reloads, and are folded for another message', async () => {
  const { show, toggleBody, state, same } = open()
  await show(reminder(1))
  toggleBody(reminder(2))
  // Not awaited at first, so the next check sees the state during the reload.
  const reload = show(reminder(1))
  expect([[...state.opened], same.state.data?.items.length]).toEqual([[2], 5])
  await reload
  await show(reminder(3))
  expect([...state.opened]).toEqual([])
  await show(reminder(4), true)
  expect([...state.opened]).toEqual([4])
})

test('the drawer shows the latest state of the opened message, even if a newer message has taken its row', () => {
  const read = { read_at: '2026-03-02' }
  // The inbox wins over the similar reminders, which win over the message as it was opened.
  const states = [
    latestOf(reminder(1), [reminder(1, { ...read, title: 'list' })], [reminder(1, read)]),
    latestOf(reminder(1), [reminder(9)], [reminder(9), reminder(1, { ...read, title: 'same' })]),
    latestOf(reminder(1, { title: 'opened' }), [reminder(9)], []),
  ].map(({ id, title, read }) => [id, title, read])
  expect(states).toEqual([
    [1, 'list', true],
    [1, 'same', true],
    [1, 'opened', false],
  ])
})

test("unfolding a reminder's text is reported as usage, folding the text is not", () => {
  const { toggleBody, state, log } = open()
  toggleBody(reminder(2))
  // This event carries no category, so it is logged as 'open -'.
  toggleBody(reminder(5, { group: 'misc' }))
  toggleBody(reminder(2))
  expect([log, [...state.opened]]).toEqual([['open order', 'open -'], [5]])
})
