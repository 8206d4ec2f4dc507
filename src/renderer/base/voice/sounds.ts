/** What a page can sound: encoded audio and one short beep. */
import type { PlayOutcome } from '../../../shared/voice'

const BEEP_HZ = 880
const BEEP_SECONDS = 0.18
const BEEP_GAIN = 0.2
/** An exponential decay never reaches zero. */
const SILENCE = 0.001
/** Without a loudspeaker the sound device may never wake up. */
const WAKING_MS = 1000

export interface Clip {
  /** Settles once: when it has played, can't be played, or was stopped. */
  readonly over: Promise<PlayOutcome>
  /** False when it can't be played; one that was stopped before its first sound could be. */
  readonly started: Promise<boolean>
  readonly stop: () => void
}

/** Plays at once; `scale` is 0 to 1. */
export function playClip(bytes: Uint8Array, scale: number): Clip {
  const url = URL.createObjectURL(new Blob([new Uint8Array(bytes)], { type: 'audio/mpeg' }))
  const audio = new Audio(url)
  audio.volume = scale

  let finish: (outcome: PlayOutcome) => void = () => undefined
  const over = new Promise<PlayOutcome>((resolve) => {
    finish = (outcome) => {
      audio.pause()
      // Without it the element would still look for an address that is gone.
      audio.removeAttribute('src')
      URL.revokeObjectURL(url)
      resolve(outcome)
    }
  })
  audio.addEventListener('ended', () => finish('ended'))
  audio.addEventListener('error', () => finish('failed'))
  const started = audio.play().then(
    () => true,
    async () => {
      finish('failed')
      return (await over) !== 'failed'
    },
  )
  return { over, started, stop: () => finish('stopped') }
}

let audioContext: AudioContext | null = null
let beeps = 0

/** Wakes the sound device; false when it can't be had. */
async function isAwake(context: AudioContext): Promise<boolean> {
  const tooLong = new Promise((resolve) => setTimeout(resolve, WAKING_MS))
  await Promise.race([context.resume(), tooLong]).catch(() => undefined)
  return context.state === 'running'
}

/** Done as soon as the beep is on its way. Between beeps the sound device rests. */
export async function beepAt(scale: number) {
  if (scale <= 0) return
  const mine = (beeps += 1)
  const context = (audioContext ??= new AudioContext())
  // A beep that waits for the device would sound later, with all others that wait.
  if (!(await isAwake(context))) return

  const start = context.currentTime
  const end = start + BEEP_SECONDS
  const gain = new GainNode(context)
  gain.gain.setValueAtTime(BEEP_GAIN * scale, start)
  gain.gain.exponentialRampToValueAtTime(SILENCE, end)
  const beep = new OscillatorNode(context, { frequency: BEEP_HZ })
  beep.connect(gain).connect(context.destination)
  beep.addEventListener('ended', () => {
    if (mine === beeps) void context.suspend()
  })
  beep.start(start)
  beep.stop(end)
}
