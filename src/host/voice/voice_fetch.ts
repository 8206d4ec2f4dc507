import type { ApiResult } from '../../shared/records'
import type { Request } from '../service/api_client'
import { isReasonKey, readAudio } from './voice_audio'
import type { VoiceFetchResult, VoiceJob } from './voice_queue'

const paramsOf = (job: VoiceJob) =>
  job.kind === 'one'
    ? { mode: 'popup', clock: job.clock, detail: String(job.detail) }
    : { mode: 'auto', count: String(job.count) }

function toFetchResult(result: ApiResult): VoiceFetchResult {
  const audio = readAudio(result)
  if (audio.kind === 'sound') return { ok: true, bytes: audio.bytes }
  // The user can no longer see the message, and needn't know that its audio is missing.
  if (audio.kind === 'missing') return { ok: false, reason: null }
  const hasReason = audio.kind === 'silent' && isReasonKey(audio.reason)
  return { ok: false, reason: hasReason ? audio.reason : 'failed' }
}

/** Fetches the audio for a job of the voice queue. */
export const voiceFetcher = (request: Request) => async (job: VoiceJob) =>
  toFetchResult(
    await request({
      method: 'GET',
      path: `/api/voice/messages/${job.id}/audio`,
      params: paramsOf(job),
      as: 'bytes',
    }),
  )
