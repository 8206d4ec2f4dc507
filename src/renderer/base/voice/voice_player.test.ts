/*
 * Checks in which order the player starts clips, beeps and waits, with fakes instead of audio
 * output. `playerWith` logs each call in `events` and hands out the resolvers of the clips'
 * `finished` promises, so a test decides when and how a clip ends. Queued sounds are stopped by
 * their number, while of the requested ones only the latest plays. The last test leaves out the
 * player and calls the real `beepAt` with a stubbed audio context.
 */
import { expect, test, vi } from 'vitest'
import type { PlayOutcome, VoiceDecision } from '../../../shared/voice'
import { beepAt } from './sounds'
import { createVoicePlayer } from './voice_player'

const VOICE = { kind: 'voice', bytes: new Uint8Array([1]) } as const

/** Creates a player whose clips last until the test ends them. With `plays: false` clips fail. */
function playerWith({ plays = true } = {}) {
  const events: string[] = []
  const ends: ((outcome: PlayOutcome) => void)[] = []
  const player = createVoicePlayer({
    playClip(_, scale) {
      // Built before the promise below adds its resolver, so the numbers start at 0: the first
      // clip at volume 80 is 'clip 0 at 0.8'.
      const name = `clip ${ends.length} at ${scale}`
      events.push(name)
      const finished = new Promise<PlayOutcome>((resolve) => ends.push(resolve))
      // The promise has run its callback at once, so the last entry is this clip's own resolver.
      const end = ends[ends.length - 1]
      if (!plays) end?.('failed')
      const stop = () => {
        events.push(`stop ${name}`)
        end?.('stopped')
      }
      return { finished, started: Promise.resolve(plays), stop }
    },
    beepAt: (scale) => Promise.resolve(void events.push(`beep at ${scale}`)),
    wait: (ms) => Promise.resolve(void events.push(`wait ${ms}`)),
  })
  return { player, events, ends }
}

test('playQueued resolves to how the sound ended, and beeps if it failed', async () => {
  const working = playerWith()
  const first = working.player.playQueued(1, VOICE, 80)
  // `playQueued` calls `playClip` before its first await, so the resolver exists already.
  working.ends[0]?.('ended')
  expect(await first).toBe('ended')
  expect(await working.player.playQueued(2, { kind: 'beep' }, 50)).toBe('ended')
  expect(working.events).toEqual(['clip 0 at 0.8', 'beep at 0.5', 'wait 250'])

  const broken = playerWith({ plays: false })
  expect(await broken.player.playQueued(1, VOICE, 80)).toBe('failed')
  // The beep replaces the clip at the same volume, but the outcome stays 'failed' and there is no
  // wait of 250 ms.
  expect(broken.events).toEqual(['clip 0 at 0.8', 'beep at 0.8'])
})

test('stopQueued stops the latest queued sound, and only if it has the given number', async () => {
  const { player, ends, events } = playerWith()
  const first = player.playQueued(1, VOICE, 100)
  const second = player.playQueued(2, VOICE, 100)
  // The second clip has taken the place of the first, so number 1 matches nothing and clip 0 plays
  // on.
  player.stopQueued(1)
  player.stopQueued(2)
  expect(await second).toBe('stopped')
  ends[0]?.('ended')
  expect(await first).toBe('ended')
  // `playQueued` has cleared the ended clip by now, so this call adds no further stop event.
  player.stopQueued(2)
  expect(events.filter((each) => each.startsWith('stop'))).toEqual(['stop clip 1 at 1'])
})

const SPOKEN: VoiceDecision = { action: 'play', bytes: VOICE.bytes }

test('a requested sound stops the previous one, and a sound that can’t be played becomes a beep with a reason', async () => {
  const { player, events } = playerWith()
  const play = (decision: VoiceDecision = SPOKEN, from = player) =>
    from.playRequested(Promise.resolve(decision))
  expect(await play()).toEqual({ played: true, reason: null })
  await play()
  expect(events).toEqual(['clip 0 at 1', 'stop clip 0 at 1', 'clip 1 at 1'])
  expect(await play({ action: 'beep', reason: '请先登录' })).toEqual({
    played: false,
    reason: '请先登录',
  })
  const broken = playerWith({ plays: false })
  expect(await play(SPOKEN, broken.player)).toEqual({ played: false, reason: '音频播放失败' })
  expect(broken.events).toContain('beep at 1')
})

test('audio that arrives after a newer sound was requested is not played', async () => {
  const { player, events } = playerWith()
  let respondLate: (decision: VoiceDecision) => void = () => undefined
  const late = player.playRequested(new Promise((answer) => (respondLate = answer)))
  await player.playRequested(Promise.resolve(SPOKEN))
  respondLate(SPOKEN)
  // The reason is null, so the person sees no warning about a request that a newer one replaced.
  expect([await late, events]).toEqual([{ played: false, reason: null }, ['clip 0 at 1']])
})

test('a beep gives up after a second if the audio device doesn’t start', async () => {
  vi.useFakeTimers()
  // Resuming never settles, so only the timeout in `resume` can end the wait.
  const sleeping = { state: 'suspended', resume: () => new Promise(() => undefined) }
  vi.stubGlobal('AudioContext', function AudioContext() {
    return sleeping
  })
  const beep = beepAt(1)
  await vi.advanceTimersByTimeAsync(1000)
  await beep
  vi.unstubAllGlobals()
  vi.useRealTimers()
})
