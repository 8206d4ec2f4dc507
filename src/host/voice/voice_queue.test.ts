/*
 * Drives the popup voice queue with fakes in place of the service, the player and the settings.
 * The fakes record their calls in arrays and leave their promises open, so a test decides when
 * loading ends (`finishFetch`) and when playback ends (`end`). Both then wait for `settled`, which
 * lets the queue's loop move on to its next open promise before the test looks at the arrays. Job
 * requests are made synchronously by `enqueue`, so those can be checked without waiting.
 */
import { expect, test } from 'vitest'
import { readMessage } from '../../core/unread_reminder'
import type { UnreadReminder } from '../../core/unread_reminder'
import type { PlayOutcome, PopupVoicePrefs, VoiceSound } from '../../shared/voice'
import { createPopupVoiceQueue } from './voice_queue'
import type { VoiceFetchResult, VoiceJob } from './voice_queue'

const SPOKEN: VoiceFetchResult = { ok: true, bytes: new Uint8Array([1]) }

const message = (id: number, more: object = {}) =>
  readMessage({ id, read_at: null, ...more }) as UnreadReminder

/**
 * A timer callback runs after the pending promise callbacks, so the queue has gone as far as it
 * can when this resolves.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve))

/** A queue in which the test settles each audio request and ends each sound. */
function queueWith(given: { prefs?: PopupVoicePrefs; locked?: boolean } = {}) {
  const jobs: VoiceJob[] = []
  const played: { seq: number; kind: VoiceSound['kind']; volume: number }[] = []
  // Reasons, recoveries and stops share one list, so the tests also check their order.
  const reasons: string[] = []
  const warnings: string[] = []
  // Holds the resolver of the latest request. One is enough, because the queue doesn't request the
  // next sound until the current entry is done.
  let settleFetch: (result: VoiceFetchResult | Error) => void = () => undefined
  let settlePlay: (outcome: PlayOutcome) => void = () => undefined
  // The queue reads this object through functions, so a test can change the settings or the lock
  // between two steps.
  const state = { prefs: { enabled: true, volume: 80 }, locked: false, ...given }

  const queue = createPopupVoiceQueue({
    fetch: (job) => {
      jobs.push(job)
      return new Promise((resolve, reject) => {
        settleFetch = (result) => (result instanceof Error ? reject(result) : resolve(result))
      })
    },
    play: (seq, { kind }, volume) => {
      played.push({ seq, kind, volume })
      return new Promise((resolve) => {
        settlePlay = resolve
      })
    },
    stop: (seq) => {
      reasons.push(`stop ${seq}`)
      // The queue's loop awaits the `play` promise, so a stop must settle it too, or no later
      // entry would run.
      settlePlay('stopped')
    },
    prefs: () => state.prefs,
    locked: () => state.locked,
    onReason: (key) => reasons.push(key),
    onRecover: () => reasons.push('recovered'),
    warn: (text) => warnings.push(text),
  })
  return {
    queue,
    state,
    jobs,
    played,
    reasons,
    warnings,
    kinds: () => played.map(({ kind }) => kind),
    finishFetch: (result: VoiceFetchResult | Error) => {
      settleFetch(result)
      return settled()
    },
    end: (outcome: PlayOutcome = 'ended') => {
      settlePlay(outcome)
      return settled()
    },
  }
}

// The third column is the number of reminders in the popup. The count read aloud is the larger of
// that and the batch's spoken reminders: one new with 3 in the popup gives 3, two new with 0 give
// 2.
test.each<[string, UnreadReminder[], number, VoiceJob[]]>([
  [
    'a single reminder is read aloud',
    [message(7)],
    1,
    [{ kind: 'one', id: 7, clock: '09:00', detail: true }],
  ],
  [
    'a new reminder is summarised together with those already in the popup',
    [message(7)],
    3,
    [{ kind: 'summary', id: 7, count: 3 }],
  ],
  [
    'two new reminders give one summary, requested with the id of the urgent one',
    [message(5, { level: 'urgent' }), message(9)],
    0,
    [{ kind: 'summary', id: 5, count: 2 }],
  ],
  ['a muted reminder is not read aloud', [message(7, { muted: true })], 0, []],
])('%s', (_, items, popupTotal, jobs) => {
  const { queue, ...seen } = queueWith()
  queue.enqueue(items, '09:00', popupTotal)
  expect(seen.jobs).toEqual(jobs)
})

test('with voice disabled a batch beeps once, and is not read aloud after voice is enabled', async () => {
  const { queue, state, ...seen } = queueWith({ prefs: { enabled: false, volume: 30 } })
  queue.enqueue([message(1, { popup: false }), message(2)], '09:00', 1)
  // Even a beep needs the wait: `play` is called after an `await`, unlike the request for audio.
  await settled()
  expect(seen.played).toEqual([{ seq: 1, kind: 'beep', volume: 30 }])
  state.prefs = { enabled: true, volume: 30 }
  queue.enqueue([message(1), message(2)], '09:00', 2)
  // The beep hasn't ended, so a new entry would still be waiting and give 1. Zero shows that both
  // ids were dropped as already seen.
  expect(queue.pending()).toBe(0)
  queue.dismiss()
  // One reminder of the batch is in the popup, which is enough for closing it to stop the shared
  // beep.
  expect(seen.reasons).toEqual(['stop 1'])
})

test('a reminder with voice disabled for its category beeps, and the reason is reported', async () => {
  const { queue, ...seen } = queueWith()
  queue.enqueue([message(1, { voice_auto: false })], '09:00', 1)
  await settled()
  expect([seen.reasons, seen.kinds()]).toEqual([['category_off'], ['beep']])
})

test('sounds play one after another at the current volume, and failures are reported', async () => {
  const { queue, state, ...seen } = queueWith()
  queue.enqueue([message(1)], '09:00', 1)
  queue.enqueue([message(2)], '09:01', 1)
  // Dropped because id 2 was already queued, so it adds no third entry.
  queue.enqueue([message(2)], '09:02', 1)
  // Changed while the audio is loading: the volume is read just before playback, so the first
  // sound gets 10 and not 80.
  state.prefs = { enabled: true, volume: 10 }
  await seen.finishFetch(SPOKEN)
  expect([seen.jobs.length, seen.played[0]?.volume]).toEqual([1, 10])
  await seen.end()
  await seen.finishFetch({ ok: false, reason: 'daily_limit' })
  // A beep that fails to play reports nothing, so `play_failed` below comes from the third
  // reminder alone.
  await seen.end('failed')
  queue.enqueue([message(3)], '09:03', 1)
  await seen.finishFetch(SPOKEN)
  await seen.end('failed')
  expect(seen.kinds()).toEqual(['voice', 'beep', 'voice'])
  expect(seen.reasons).toEqual(['recovered', 'daily_limit', 'play_failed'])
})

test('closing the popup cancels its sounds, including one whose audio is still loading', async () => {
  const { queue, ...seen } = queueWith()
  queue.enqueue([message(1)], '09:00', 1)
  queue.enqueue([message(2)], '09:00', 1)
  queue.enqueue([message(3, { popup: false })], '09:00', 0)
  queue.dismiss()
  // Reminder 2 leaves the queue, while 3 stays because it isn't in the popup. Nothing was playing
  // yet, so `stop` isn't called.
  expect([queue.pending(), seen.jobs.length]).toEqual([1, 1])
  // The result belongs to a cancelled entry, so its failure is neither reported nor replaced by a
  // beep.
  await seen.finishFetch({ ok: false, reason: 'failed' })
  expect(seen.reasons).toEqual([])
  await seen.finishFetch(SPOKEN)
  queue.dismiss()
  // Numbers are given when an entry starts to run. Reminder 2 never did, so reminder 3 gets 2.
  expect([seen.played, seen.reasons]).toEqual([[{ seq: 2, kind: 'voice', volume: 80 }], []])
})

test('locking the screen stops a reminder that is read with details, but not a summary', async () => {
  const { queue, state, ...seen } = queueWith()
  queue.enqueue([message(1)], '09:00', 1)
  await seen.finishFetch(SPOKEN)
  queue.lockChanged(true)
  await settled()
  // The outcome `stopped` counts as neither a recovery nor a failure, so nothing follows the stop.
  expect(seen.reasons).toEqual(['stop 1'])

  state.locked = true
  queue.enqueue([message(2)], '09:00', 1)
  queue.enqueue([message(3), message(4)], '09:00', 2)
  // The lock is read when the request is made, so this audio has no details and may go on through
  // the next lock event.
  expect(seen.jobs[1]).toMatchObject({ id: 2, detail: false })
  await seen.finishFetch(SPOKEN)
  queue.lockChanged(true)
  await seen.end()
  await seen.finishFetch(SPOKEN)
  queue.lockChanged(true)
  expect(seen.reasons).toEqual(['stop 1', 'recovered'])
})

test('a reset cancels all sounds, and allows the same reminder to be read aloud again', async () => {
  const { queue, ...seen } = queueWith()
  queue.enqueue([message(1)], '09:00', 1)
  queue.enqueue([message(2)], '09:00', 1)
  queue.reset()
  // Waits behind the cancelled request, which still occupies the loop until it settles.
  queue.enqueue([message(1)], '10:00', 1)
  // Settles the cancelled request, whose sound is discarded. The next call settles the new one,
  // which plays as number 2.
  await seen.finishFetch(SPOKEN)
  await seen.finishFetch(SPOKEN)
  expect(seen.jobs.map((job) => job.id)).toEqual([1, 1])
  expect(seen.played.map(({ seq }) => seq)).toEqual([2])
})

test('after an audio request fails with an exception, the next reminder is still played', async () => {
  const { queue, ...seen } = queueWith()
  queue.enqueue([message(1)], '09:00', 1)
  queue.enqueue([message(2)], '09:00', 1)
  await seen.finishFetch(new Error('broken'))
  await seen.finishFetch(SPOKEN)
  // The exception gives a warning and no beep, so the one sound played is that of reminder 2.
  expect([seen.kinds(), seen.warnings.length]).toEqual([['voice'], 1])
})
