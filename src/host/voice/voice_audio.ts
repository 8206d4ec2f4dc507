import { lookup } from '../../core/tools/readers'
import type { ApiResult } from '../../shared/records'

/** The service's response to an audio request. */
export type AudioResponse =
  | { readonly kind: 'sound'; readonly bytes: Uint8Array }
  /** The message or voice exists but has no audio; `reason` is the service's code for why. */
  | { readonly kind: 'silent'; readonly reason: string | null }
  | { readonly kind: 'missing' }
  | { readonly kind: 'refused'; readonly status: number; readonly error: string | null }
  | { readonly kind: 'empty' }

export function readAudio({ ok, status, data, error, noAudioReason }: ApiResult): AudioResponse {
  if (status === 204) return { kind: 'silent', reason: noAudioReason }
  if (status === 404) return { kind: 'missing' }
  if (!ok) return { kind: 'refused', status, error }
  return data instanceof Uint8Array && data.length > 0
    ? { kind: 'sound', bytes: data }
    : { kind: 'empty' }
}

/** Shown when new reminders only beep. */
export const REASON_TEXT = Object.freeze({
  daily_limit: '今天的语音朗读次数用完了，新提醒先只响提示音，明天会自动恢复。',
  pixora_unavailable: '语音服务暂时连不上，新提醒先只响提示音，恢复后会自动接着朗读。',
  pixora_rejected: '语音服务没有接受朗读请求，新提醒先只响提示音；一直这样请联系管理员。',
  voice_disabled: '提醒语音的音色暂时停用了，新提醒先只响提示音，请联系管理员。',
  read_aloud_not_allowed: '有一条提醒不允许朗读，只响了提示音，请看弹窗文字。',
  category_off: '有的提醒类别在「接收设置」里关掉了语音，这类提醒弹窗时只响提示音。',
  failed: '没拿到语音（网络不通或服务器出错），新提醒先只响提示音。',
  play_failed: '语音没能在这台电脑上放出来，只响了提示音，请检查音箱或耳机。',
})
export type ReasonKey = keyof typeof REASON_TEXT

export const isReasonKey = (value: unknown): value is ReasonKey =>
  lookup(REASON_TEXT, value) !== undefined

/** Shown when a message that the user wants to hear has no audio. */
const NO_AUDIO_REASONS = Object.freeze({
  daily_limit: '今天的语音次数已用完',
  pixora_unavailable: '语音服务暂时不可用',
  pixora_rejected: '语音服务拒绝了这次合成',
  read_aloud_not_allowed: '这条提醒不能朗读正文，请看文字',
})
export const noAudioText = (reason: string | null) =>
  lookup(NO_AUDIO_REASONS, reason) ?? '暂时没有语音'

/** Shown when a voice sample can't be played. */
export const SAMPLE_REASONS = Object.freeze({
  badName: '音色名不合法',
  login: '请先登录',
  busy: '样音暂时生成不了，请稍后再试',
  none: '这个音色暂时没有样音',
})
