/** The voice that reads an account's reminders: which ones there are, which one is in use. */
import { filled, kept, obj } from '../../../core/readers'
import { api } from './api'
import { toast } from './toasts'
import { voicePlayer } from './voice_player'

export const voiceApi = Object.freeze({
  /** Answers what `readVoices` reads. */
  voices: () => api.get('/api/voice/voices'),
  /** Answers what `savedVoice` reads. */
  saveVoice: (voice: string) => api.put('/api/voice/preference', { voice }),
})

/** The voices on offer, by their ids, and the account's own; null when it has none. */
export function readVoices(data: unknown) {
  const answer = obj(data)
  return { voices: kept(answer?.voices, filled), current: filled(answer?.current) }
}

/** The voice that the service has kept; null when its answer names none. */
export const savedVoice = (data: unknown) => filled(obj(data)?.voice)

/** Lets the person hear a voice, or says why there is nothing to hear. */
export async function hearSample(voice: string) {
  const { played, reason } = await voicePlayer.playDecision(await mv.voiceSample(voice))
  if (!played && reason !== null) toast.warning(reason)
}
