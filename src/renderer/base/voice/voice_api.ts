/** Reading reminders aloud: lists the voices, saves the chosen one, plays samples and messages. */
import { nonBlank, validEntries, obj } from '../../../core/tools/readers'
import type { VoiceDecision } from '../../../shared/voice'
import { api } from '../requests/api'
import { toast } from '../toasts'
import { voicePlayer } from './voice_player'

export const voiceApi = Object.freeze({
  /** `readVoices` parses the response. */
  voices: () => api.get('/api/voice/voices'),
  /** `savedVoice` parses the response. */
  saveVoice: (voice: string) => api.put('/api/voice/preference', { voice }),
})

/** The ids of the available voices, and the id of the account's current voice; null if unknown. */
export function readVoices(data: unknown) {
  const response = obj(data)
  return { voices: validEntries(response?.voices, nonBlank), current: nonBlank(response?.current) }
}

/** The id of the voice that the service has saved; null if the response has none. */
export const savedVoice = (data: unknown) => nonBlank(obj(data)?.voice)

/** Plays the audio that the main process loads, or shows why that failed. */
async function playOrExplain(decision: Promise<VoiceDecision>) {
  const { played, reason } = await voicePlayer.playRequested(decision)
  if (!played && reason) toast.warning(reason)
}

export const playSample = (voice: string) => playOrExplain(mv.voiceSample(voice))
export const playMessage = (id: number) => playOrExplain(mv.voiceForMessage(id))
