import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { VoiceDecision } from '../../shared/voice'
import type { Request } from '../service/api_client'
import { readAudio, SAMPLE_REASONS } from './voice_audio'

const SAFE_VOICE_NAME = /^[A-Za-z0-9_-]{1,80}$/

export interface SampleDeps {
  /** Reads the sample shipped with the client; null if there is none. */
  readonly readLocal: (voice: string) => Promise<Uint8Array | null>
  readonly request: Request
}

/** Reads samples from a folder with one MP3 file for each voice. */
export const sampleFiles =
  (folder: string): SampleDeps['readLocal'] =>
  (voice) =>
    readFile(join(folder, `${voice}.mp3`)).then(
      (bytes) => new Uint8Array(bytes),
      () => null,
    )

function failureText(status: number): string {
  if (status === 401) return SAMPLE_REASONS.login
  return status === 503 ? SAMPLE_REASONS.busy : SAMPLE_REASONS.none
}

/** Gets the sample of a voice from the client's own files, else from the service. */
export const sampleVoice =
  ({ readLocal, request }: SampleDeps) =>
  async (voice: unknown): Promise<VoiceDecision> => {
    if (typeof voice !== 'string' || !SAFE_VOICE_NAME.test(voice)) {
      return { action: 'beep', reason: SAMPLE_REASONS.badName }
    }
    const local = await readLocal(voice)
    if (local !== null && local.length > 0) return { action: 'play', bytes: local }
    const path = `/api/voice/samples/${voice}`
    const audio = readAudio(await request({ method: 'GET', path, as: 'bytes' }))
    return audio.kind === 'sound'
      ? { action: 'play', bytes: audio.bytes }
      : { action: 'beep', reason: failureText(audio.kind === 'refused' ? audio.status : 0) }
  }
