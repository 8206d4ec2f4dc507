/*
 * Turns the service's answer to a manual reading request into a decision: play the bytes, or beep
 * with a text that says why. A null id is answered without a request, and a rejected request
 * reaches the caller.
 */
import type { ApiResult } from '../../shared/records'
import type { VoiceDecision } from '../../shared/voice'
import type { Request } from '../service/api_client'
import { noAudioText, readAudio } from './voice_audio'

const beep = (reason: string): VoiceDecision => ({ action: 'beep', reason })

function decideVoice(result: ApiResult, notFoundText: string): VoiceDecision {
  const audio = readAudio(result)
  switch (audio.kind) {
    case 'sound':
      return { action: 'play', bytes: audio.bytes }
    case 'silent':
      return beep(noAudioText(audio.reason))
    case 'missing':
      return beep(notFoundText)
    case 'refused':
      // Only a null error gets the fixed text; an empty string would be passed on as it is.
      return beep(audio.error ?? '语音获取失败')
    case 'empty':
      return beep('语音内容为空')
  }
}

/** Gets the audio of a message that the user asked to have read aloud. */
export async function voiceManual(
  request: Request,
  messageId: number | null,
): Promise<VoiceDecision> {
  if (messageId === null) return beep('消息编号不对')
  const result = await request({
    method: 'GET',
    path: `/api/voice/messages/${messageId}/audio`,
    params: { mode: 'manual' },
    as: 'bytes',
  })
  return decideVoice(result, '消息不存在或已无权查看')
}
