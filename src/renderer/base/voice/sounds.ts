/** Plays sounds in a page: MP3 clips and a short beep. */
import type { PlayOutcome } from '../../../shared/voice'

const BEEP_HZ = 880
const BEEP_SECONDS = 0.18
const BEEP_GAIN = 0.2
/** The volume at the end of the beep's fade-out. An exponential ramp can't reach zero. */
const FADE_END = 0.001
/** Timeout for resuming the audio device, which may never start without a loudspeaker. */
const RESUME_TIMEOUT_MS = 1000

export interface Clip {
  /** Resolves once the clip has ended, failed or been stopped. */
  readonly finished: Promise<PlayOutcome>
  /** False if playing fails. A clip that is stopped before it starts counts as started. */
  readonly started: Promise<boolean>
  readonly stop: () => void
}

/** Starts playing at once. `scale` is the volume from 0 to 1. */
export function playClip(bytes: Uint8Array, scale: number): Clip {
  const url = URL.createObjectURL(new Blob([new Uint8Array(bytes)], { type: 'audio/mpeg' }))
  const audio = new Audio(url)
  audio.volume = scale

  let finish: (outcome: PlayOutcome) => void = () => undefined
  const finished = new Promise<PlayOutcome>((resolve) => {
    finish = (outcome) => {
      audio.pause()
      // Otherwise the element would try to load the revoked address.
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
      return (await finished) !== 'failed'
    },
  )
  return { finished, started, stop: () => finish('stopped') }
}

let audioContext: AudioContext | null = null
let beeps = 0

/** Resumes the audio device; false if that fails or takes too long. */
async function resume(context: AudioContext): Promise<boolean> {
  const timeout = new Promise((resolve) => setTimeout(resolve, RESUME_TIMEOUT_MS))
  await Promise.race([context.resume(), timeout]).catch(() => undefined)
  return context.state === 'running'
}

/**
 * Plays a beep, unless the volume is 0 or the audio device doesn't start. Resolves once the beep
 * has started. The device is suspended between beeps.
 */
export async function beepAt(scale: number) {
  if (scale <= 0) return
  const mine = (beeps += 1)
  const context = (audioContext ??= new AudioContext())
  // Skip this beep: otherwise all waiting beeps would sound together once the device resumes.
  if (!(await resume(context))) return

  const start = context.currentTime
  const end = start + BEEP_SECONDS
  const gain = new GainNode(context)
  gain.gain.setValueAtTime(BEEP_GAIN * scale, start)
  gain.gain.exponentialRampToValueAtTime(FADE_END, end)
  const beep = new OscillatorNode(context, { frequency: BEEP_HZ })
  beep.connect(gain).connect(context.destination)
  beep.addEventListener('ended', () => {
    if (mine === beeps) void context.suspend()
  })
  beep.start(start)
  beep.stop(end)
}
