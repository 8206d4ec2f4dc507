/** The voice that reads an account's reminders: which ones there are, which one is in use. */
import { nonBlank, validEntries, obj } from '../../../core/tools/readers'
import type { VoiceDecision } from '../../../shared/voice'
import { api } from '../requests/api'
import { toast } from '../toasts'
import { voicePlayer } from './voice_player'

export const voiceApi = Object.freeze({
  /** Answers what `readVoices` reads. */
  voices: () => api.get('/api/voice/voices'),
  /** Answers what `savedVoice` reads. */
  saveVoice: (voice: string) => api.put('/api/voice/preference', { voice }),
})

/** The voices on offer, by their ids, and the account's own; null when it has none. */
export function readVoices(data: unknown) {
  const response = obj(data)
  return { voices: validEntries(response?.voices, nonBlank), current: nonBlank(response?.current) }
}

/** The voice that the service has kept; null when its answer names none. */
export const savedVoice = (data: unknown) => nonBlank(obj(data)?.voice)

/** Plays what the host finds, or says why there is nothing to hear. */
async function hear(found: Promise<VoiceDecision>) {
  const { played, reason } = await voicePlayer.playFound(found)
  if (!played && reason) toast.warning(reason)
}

export const hearSample = (voice: string) => hear(mv.voiceSample(voice))
export const hearMessage = (id: number) => hear(mv.voiceForMessage(id))
