import { wholeNumber } from '../../core/tools/readers'
import type { Timers } from '../../core/tools/timers'
import { isPlayOutcome } from '../../shared/voice'
import type { PlayOutcome, VoicePlay, VoiceSound } from '../../shared/voice'

const PLAY_TIMEOUT_MS = 150_000

export interface PlayBridgeDeps {
  readonly sendPlay: (message: VoicePlay) => void
  readonly sendStop: (message: Pick<VoicePlay, 'seq'>) => void
  readonly timers: Timers
}

/**
 * Has the main window play sounds, as the main process can't, and waits for each outcome, with a
 * timeout. Unrelated to `src/bridge`, through which pages call the main process.
 */
export function createPlayBridge({ sendPlay, sendStop, timers }: PlayBridgeDeps) {
  const waiting = new Map<number, (outcome: PlayOutcome) => void>()

  function settle(seq: number, outcome: PlayOutcome) {
    waiting.get(seq)?.(outcome)
    waiting.delete(seq)
  }

  function stop(seq: number) {
    sendStop({ seq })
    settle(seq, 'stopped')
  }

  return Object.freeze({
    play: (seq: number, sound: VoiceSound, volume: number) =>
      new Promise<PlayOutcome>((resolve) => {
        const timer = timers.setTimeout(() => settle(seq, 'failed'), PLAY_TIMEOUT_MS)
        waiting.set(seq, (outcome) => {
          timers.clearTimeout(timer)
          resolve(outcome)
        })
        sendPlay({ seq, sound, volume })
      }),
    stop,
    /** Called when the main window's page was reloaded or closed, which ended its sounds. */
    pageLost: () => [...waiting.keys()].forEach(stop),
    /** Handles the outcome that the main window reports. Ignored if the sound has already ended. */
    done(seq: unknown, outcome: unknown) {
      const number = wholeNumber(seq)
      if (number !== null && isPlayOutcome(outcome)) settle(number, outcome)
    },
    waiting: () => waiting.size,
  })
}
