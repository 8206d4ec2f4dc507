import { createTurn } from '../../../core/tools/turn'
import { EVENTS } from '../../../shared/channels'
import type { PlayOutcome, VoiceDecision, VoiceSound } from '../../../shared/voice'
import { beepAt, playClip } from './sounds'
import type { Clip } from './sounds'

/** Time until a queued beep counts as ended. */
const BEEP_DONE_MS = 250

export interface PlayerDeps {
  readonly playClip: (bytes: Uint8Array, scale: number) => Clip
  readonly beepAt: (scale: number) => Promise<void>
  readonly wait: (ms: number) => Promise<unknown>
}

/**
 * Plays the sounds that the main process has queued and, independently of this queue, sounds that
 * the person requests, such as a voice sample.
 */
export function createVoicePlayer({ playClip, beepAt, wait }: PlayerDeps) {
  let manual: Clip | null = null
  const requestTurn = createTurn()
  let queued: { readonly seq: number; readonly clip: Clip } | null = null

  return Object.freeze({
    async playQueued(seq: number, sound: VoiceSound, volume: number): Promise<PlayOutcome> {
      const scale = volume / 100
      if (sound.kind === 'beep') {
        await beepAt(scale)
        await wait(BEEP_DONE_MS)
        return 'ended'
      }
      const clip = playClip(sound.bytes, scale)
      queued = { seq, clip }
      const outcome = await clip.finished
      if (queued?.clip === clip) queued = null
      if (outcome === 'failed') await beepAt(scale)
      return outcome
    },
    stopQueued(seq: number) {
      if (queued?.seq === seq) queued.clip.stop()
    },
    /**
     * Plays requested audio once the main process has loaded it. If there is no audio or playing
     * fails, beeps and returns the reason. Only the latest request is played.
     */
    async playRequested(loading: Promise<VoiceDecision>) {
      const mine = requestTurn.next()
      const decision = await loading
      if (!requestTurn.isCurrent(mine)) return { played: false, reason: null }
      if (decision.action === 'play') {
        manual?.stop()
        manual = playClip(decision.bytes, 1)
        if (await manual.started) return { played: true, reason: null }
      }
      await beepAt(1)
      return {
        played: false,
        reason: decision.action === 'beep' ? decision.reason : '音频播放失败',
      }
    },
    /** `volume` is 0 to 100. */
    playBeepAt: (volume: number) => beepAt(volume / 100),
  })
}

/** The player that the whole page shares. */
export const voicePlayer = createVoicePlayer({
  playClip,
  beepAt,
  wait: (ms) => new Promise((resolve) => setTimeout(resolve, ms)),
})

/** Plays the sounds that the main process has queued, and reports to it how each one ended. */
export function answerVoiceQueue() {
  mv.on(EVENTS.voiceQueuePlay, ({ seq, sound, volume }) => {
    void voicePlayer
      .playQueued(seq, sound, volume)
      .then((outcome) => mv.voiceQueueDone(seq, outcome))
  })
  mv.on(EVENTS.voiceQueueStop, ({ seq }) => voicePlayer.stopQueued(seq))
}
