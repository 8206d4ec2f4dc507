import { expect, test } from 'vitest'
import { readMessage } from '../../core/unread_reminder'
import type { UnreadReminder } from '../../core/unread_reminder'
import type { PlayOutcome, PopupVoicePrefs, VoiceSound } from '../../shared/voice'
import { createPopupVoiceQueue } from './voice_queue'
import type { VoiceFetchResult, VoiceJob } from './voice_queue'

const SPOKEN: VoiceFetchResult = { ok: true, bytes: new Uint8Array([1]) }

const message = (id: number, more: object = {}) =>
  readMessage({ id, read_at: null, ...more }) as UnreadReminder

const settled = () => new Promise((resolve) => setTimeout(resolve))

/** A queue whose requests and sounds wait until the test answers them. */
function queueWith(given: { prefs?: PopupVoicePrefs; locked?: boolean } = {}) {
  const jobs: VoiceJob[] = []
  const played: { seq: number; kind: VoiceSound['kind']; volume: number }[] = []
  const reasons: string[] = []
  const warnings: string[] = []
  let fetched: (result: VoiceFetchResult | Error) => void = () => undefined
  let over: (outcome: PlayOutcome) => void = () => undefined
  const state = { prefs: { enabled: true, volume: 80 }, locked: false, ...given }

  const queue = createPopupVoiceQueue({
    fetch: (job) => {
      jobs.push(job)
      return new Promise((resolve, reject) => {
        fetched = (result) => (result instanceof Error ? reject(result) : resolve(result))
      })
    },
    play: (seq, { kind }, volume) => {
      played.push({ seq, kind, volume })
      return new Promise((resolve) => {
        over = resolve
      })
    },
    stop: (seq) => {
      reasons.push(`stop ${seq}`)
      over('stopped')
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
    answer: (result: VoiceFetchResult | Error) => {
      fetched(result)
      return settled()
    },
    end: (outcome: PlayOutcome = 'ended') => {
      over(outcome)
      return settled()
    },
  }
}

test.each<[string, UnreadReminder[], number, VoiceJob[]]>([
  [
    'one reminder is read aloud',
    [message(7)],
    1,
    [{ kind: 'one', id: 7, clock: '09:00', detail: true }],
  ],
  [
    'one that joins others in the popup is summed up with them',
    [message(7)],
    3,
    [{ kind: 'summary', id: 7, count: 3 }],
  ],
  [
    'several are summed up for the urgent one',
    [message(5, { level: 'urgent' }), message(9)],
    0,
    [{ kind: 'summary', id: 5, count: 2 }],
  ],
  ['one that wants neither popup nor voice says nothing', [message(7, { muted: true })], 0, []],
])('%s', (_, items, popupTotal, jobs) => {
  const { queue, ...seen } = queueWith()
  queue.enqueue(items, '09:00', popupTotal)
  expect(seen.jobs).toEqual(jobs)
})

test('with voice switched off a batch beeps once, and is not read aloud later either', async () => {
  const { queue, state, ...seen } = queueWith({ prefs: { enabled: false, volume: 30 } })
  queue.enqueue([message(1, { popup: false }), message(2)], '09:00', 1)
  await settled()
  expect(seen.played).toEqual([{ seq: 1, kind: 'beep', volume: 30 }])
  state.prefs = { enabled: true, volume: 30 }
  queue.enqueue([message(1), message(2)], '09:00', 2)
  expect(queue.pending()).toBe(0)
  queue.dismiss()
  expect(seen.reasons).toEqual(['stop 1'])
})

test('a reminder whose category is not spoken beeps and says why', async () => {
  const { queue, ...seen } = queueWith()
  queue.enqueue([message(1, { voice_auto: false })], '09:00', 1)
  await settled()
  expect([seen.reasons, seen.kinds()]).toEqual([['category_off'], ['beep']])
})

test('sounds come one after another, at the volume of their moment, and tell how they went', async () => {
  const { queue, state, ...seen } = queueWith()
  queue.enqueue([message(1)], '09:00', 1)
  queue.enqueue([message(2)], '09:01', 1)
  queue.enqueue([message(2)], '09:02', 1)
  state.prefs = { enabled: true, volume: 10 }
  await seen.answer(SPOKEN)
  expect([seen.jobs.length, seen.played[0]?.volume]).toEqual([1, 10])
  await seen.end()
  await seen.answer({ ok: false, reason: 'daily_limit' })
  await seen.end('failed')
  queue.enqueue([message(3)], '09:03', 1)
  await seen.answer(SPOKEN)
  await seen.end('failed')
  expect(seen.kinds()).toEqual(['voice', 'beep', 'voice'])
  expect(seen.reasons).toEqual(['recovered', 'daily_limit', 'play_failed'])
})

test('a closed popup silences what belongs to it, also what is still on its way', async () => {
  const { queue, ...seen } = queueWith()
  queue.enqueue([message(1)], '09:00', 1)
  queue.enqueue([message(2)], '09:00', 1)
  queue.enqueue([message(3, { popup: false })], '09:00', 0)
  queue.dismiss()
  expect([queue.pending(), seen.jobs.length]).toEqual([1, 1])
  await seen.answer({ ok: false, reason: 'failed' })
  expect(seen.reasons).toEqual([])
  await seen.answer(SPOKEN)
  queue.dismiss()
  expect([seen.played, seen.reasons]).toEqual([[{ seq: 2, kind: 'voice', volume: 80 }], []])
})

test('locking the screen stops what tells more than the screen shows', async () => {
  const { queue, state, ...seen } = queueWith()
  queue.enqueue([message(1)], '09:00', 1)
  await seen.answer(SPOKEN)
  queue.lockChanged(true)
  await settled()
  expect(seen.reasons).toEqual(['stop 1'])

  state.locked = true
  queue.enqueue([message(2)], '09:00', 1)
  queue.enqueue([message(3), message(4)], '09:00', 2)
  expect(seen.jobs[1]).toMatchObject({ id: 2, detail: false })
  await seen.answer(SPOKEN)
  queue.lockChanged(true)
  await seen.end()
  await seen.answer(SPOKEN)
  queue.lockChanged(true)
  expect(seen.reasons).toEqual(['stop 1', 'recovered'])
})

test('after a reset nothing of the last person is heard, and ids count as new again', async () => {
  const { queue, ...seen } = queueWith()
  queue.enqueue([message(1)], '09:00', 1)
  queue.enqueue([message(2)], '09:00', 1)
  queue.reset()
  queue.enqueue([message(1)], '10:00', 1)
  await seen.answer(SPOKEN)
  await seen.answer(SPOKEN)
  expect(seen.jobs.map((job) => job.id)).toEqual([1, 1])
  expect(seen.played.map(({ seq }) => seq)).toEqual([2])
})

test('an entry that breaks does not hold up the next one', async () => {
  const { queue, ...seen } = queueWith()
  queue.enqueue([message(1)], '09:00', 1)
  queue.enqueue([message(2)], '09:00', 1)
  await seen.answer(new Error('broken'))
  await seen.answer(SPOKEN)
  expect([seen.kinds(), seen.warnings.length]).toEqual([['voice'], 1])
})
