/*
 * Tests the popup voice from reminder to sound with a scripted service, an in-memory settings file
 * and fake timers. A reminder enters the queue, its request takes the next scripted response, and
 * the play message lands in `sent`. The test then plays the main window's part by reporting the
 * outcome through `voice.bridge`, which lets the queue go on.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { systemTimers } from '../../core/tools/timers'
import { readMessage } from '../../core/unread_reminder'
import type { UnreadReminder } from '../../core/unread_reminder'
import { EVENTS } from '../../shared/channels'
import type { ApiRequest, ApiResult } from '../../shared/records'
import { okResponse, responseOf, errorResponse } from '../../shared/testing'
import type { VoicePlay } from '../../shared/voice'
import { createPopupVoice } from './voice_popup'

const SOUND = new Uint8Array([73, 68, 51])

/** The popup voice, with the test in place of the main window. */
function voiceWith(responses: ApiResult[], stored: string | null = null) {
  let lock: () => void = () => undefined
  const requests: ApiRequest[] = []
  const sent: [event: string, payload: unknown][] = []
  const voice = createPopupVoice(
    {
      state: () => ({ me: { person_no: 'A', name: '林晓', roles: [] } }),
      api: {
        request: (request) => {
          requests.push(request)
          // Responses are used up in order; any request beyond the script gets a 500.
          return Promise.resolve(responses.shift() ?? errorResponse(500))
        },
      },
    },
    {
      file: {
        read: () => stored,
        write: (text) => {
          // Overwriting the parameter makes later reads return what was saved last.
          stored = text
        },
      },
      timers: systemTimers,
      screen: { onLock: (listener) => (lock = listener), onUnlock: () => undefined },
      // Lock changes share one list with the messages to the main window, so a test can check
      // their relative order.
      onLockChange: () => sent.push(['lock', voice.locked()]),
      sendToMain: (event, payload) => sent.push([event, payload]),
      warn: () => undefined,
    },
  )
  let id = 0
  return {
    voice,
    requests,
    sent,
    lock: () => lock(),
    remind: () =>
      voice.queue.enqueue(
        [readMessage({ id: (id += 1), read_at: null }) as UnreadReminder],
        '09:00',
        1,
      ),
    // The latest play message, which stays the same after its sound has ended; undefined if none
    // was sent.
    playing: () =>
      sent.filter(([event]) => event === EVENTS.voiceQueuePlay).at(-1)?.[1] as
        VoicePlay | undefined,
  }
}

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})
/**
 * Advancing by 0 ms lets pending promises finish without bringing the play timeout any closer.
 */
const settled = () => vi.advanceTimersByTimeAsync(0)

test('voice settings saved by an older client are still read', () => {
  const { voice } = voiceWith([], '{"A":{"enabled":false,"volume":35}}')
  expect(voice.state()).toMatchObject({ enabled: false, volume: 35 })
})

test("the main window plays a reminder's audio, and malformed reports of its end are ignored", async () => {
  const { voice, requests, remind, playing } = voiceWith([okResponse(SOUND)])
  remind()
  await settled()
  expect(requests).toEqual([
    {
      method: 'GET',
      path: '/api/voice/messages/1/audio',
      params: { mode: 'popup', clock: '09:00', detail: 'true' },
      as: 'bytes',
    },
  ])
  expect(playing()).toEqual({ seq: 1, sound: { kind: 'voice', bytes: SOUND }, volume: 80 })
  // 1.5 is not a whole number and `done` is not an outcome, so the sound must still be waiting
  // after both.
  voice.bridge.done(1.5, 'ended')
  voice.bridge.done(1, 'done')
  expect(voice.bridge.waiting()).toBe(1)
  voice.bridge.done(1, 'ended')
  // The timer count shows that a normal end also clears the play timeout.
  expect([voice.bridge.waiting(), vi.getTimerCount()]).toEqual([0, 0])
})

test('each reason for missing audio is shown once, and again after speech has worked', async () => {
  const limit = responseOf(204, { noAudioReason: 'daily_limit' })
  // Round 1 shows the limit and round 2 repeats it silently. The 404 carries no reason. The sound
  // in round 4 makes the limit new again for round 5. `toString` is no known reason and becomes
  // the general failure, which the empty audio in round 7 only repeats.
  const { voice, sent, remind, playing } = voiceWith([
    limit,
    limit,
    errorResponse(404),
    okResponse(SOUND),
    limit,
    responseOf(204, { noAudioReason: 'toString' }),
    okResponse(new Uint8Array()),
  ])
  const notices: (string | undefined)[] = []
  for (let round = 0; round < 7; round += 1) {
    remind()
    await settled()
    notices.push(voice.state().notice?.slice(0, 5))
    // Acknowledging removes the text but not the memory that it was shown, so round 2 yields
    // undefined.
    voice.ackNotice()
    // A beep has to be ended like a voice, or the next reminder would wait behind it.
    voice.bridge.done(playing()?.seq, 'ended')
    await settled()
  }
  expect(notices).toEqual([
    '今天的语音',
    undefined,
    undefined,
    undefined,
    '今天的语音',
    '没拿到语音',
    undefined,
  ])
  expect(sent.filter(([event]) => event === EVENTS.popupVoiceNotice)).toHaveLength(3)
})

test('after a change of person, the reason for missing audio is shown again', async () => {
  const limit = responseOf(204, { noAudioReason: 'daily_limit' })
  const { voice, sent, remind } = voiceWith([limit, limit])
  remind()
  await settled()
  // Resetting the queue must also clear the notice and the reasons already reported.
  voice.queue.reset()
  expect(voice.state().notice).toBeNull()
  remind()
  await settled()
  expect(voice.state().notice).toMatch(/^今天的语音/)
  expect(sent.filter(([event]) => event === EVENTS.popupVoiceNotice)).toHaveLength(2)
})

test('if the main window never reports the end of a sound, the next sound plays after 150 seconds', async () => {
  const { voice, remind, playing } = voiceWith([okResponse(SOUND), errorResponse(404)])
  remind()
  remind()
  // One millisecond short of the timeout, the first sound must still hold back the second.
  await vi.advanceTimersByTimeAsync(149_999)
  expect(playing()?.seq).toBe(1)
  await vi.advanceTimersByTimeAsync(1)
  // The second response is a 404, which gives no reason, so this text can only come from the
  // timeout.
  expect([playing()?.seq, voice.state().notice]).toEqual([
    2,
    '语音没能在这台电脑上放出来，只响了提示音，请检查音箱或耳机。',
  ])
  // A late report for sound 1 must not end sound 2, which is now the one waiting.
  voice.bridge.done(1, 'ended')
  expect(voice.bridge.waiting()).toBe(1)
})

test("if the main window's page reloads during a sound, the next reminder plays at once", async () => {
  const { voice, remind, playing } = voiceWith([okResponse(SOUND), okResponse(SOUND)])
  remind()
  remind()
  await settled()
  voice.bridge.pageLost()
  await settled()
  // A lost page ends the sound as stopped rather than failed, hence no notice.
  expect([playing()?.seq, voice.state().notice]).toEqual([2, null])
})

test('locking the screen stops the voice once, and then reports the lock', async () => {
  const { sent, lock, remind } = voiceWith([okResponse(SOUND)])
  remind()
  await settled()
  lock()
  lock()
  await settled()
  // The first entry is the play message. The second lock adds neither another stop nor another
  // report.
  expect(sent.slice(1)).toEqual([
    [EVENTS.voiceQueueStop, { seq: 1 }],
    ['lock', true],
  ])
})

test('voice settings are saved for the person, and can be reset to the defaults', async () => {
  const { voice } = voiceWith([])
  expect(await voice.setPrefs(null)).toBeNull()
  // Volume 0 is a valid setting and must not be replaced by the default of 80.
  expect(await voice.setPrefs({ enabled: false, volume: 0 })).toEqual({
    enabled: false,
    volume: 0,
    notice: null,
  })
  expect([await voice.reset(), voice.state().volume]).toEqual([true, 80])
})
