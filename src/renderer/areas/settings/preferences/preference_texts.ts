/*
 * Puts the state of speech, the QQ bot, focus mode and update checks into short texts. The
 * functions are pure and accept null for a part whose state is not known.
 */
import type { FocusState } from '../../../../core/focus'
import { UPDATE_CHECK_RUNS } from '../../../../shared/records'
import type { UpdateReply } from '../../../../shared/records'
import type { PopupVoicePrefs } from '../../../../shared/voice'
import { voiceName } from '../../../base/voice/voice_names'
import type { QqBot } from '../shared/qq_bot'
import { isBotOn } from './reminding/qq_bot_texts'

export interface ReminderWays {
  readonly popupVoice: PopupVoicePrefs | null
  readonly voice: string | null
  readonly bot: QqBot | null
  readonly focus: FocusState | null
}

/**
 * The voice is looked at last, so an unknown voice goes unmentioned while speech is off.
 */
function speechPart({ popupVoice, voice }: ReminderWays): string {
  if (popupVoice === null) return '语音提醒暂时取不到'
  if (!popupVoice.enabled) return '语音关着，只响提示音'
  return voice === null ? '语音开着，音色暂时取不到' : `语音开着，音色「${voiceName(voice)}」`
}

/** Sums up speech, QQ reminders and focus mode in one sentence. */
export function conclusionOf(ways: ReminderWays): string {
  // An unknown bot or focus mode reads as off here; just the speech part says that its state is
  // missing.
  const qq = isBotOn(ways.bot) ? 'QQ 提醒开着' : 'QQ 提醒没开'
  const focus = ways.focus?.active ? '专注模式进行中' : '专注模式没开'
  return `${speechPart(ways)}；${qq}；${focus}。`
}

/**
 * The popup is always listed, and the filter drops the others unless they are on. Speech on
 * without a bot gives 'OA 弹窗 + 语音提醒'.
 */
export const reminderChannels = ({ popupVoice, bot }: ReminderWays): string =>
  ['OA 弹窗', popupVoice?.enabled && '语音提醒', isBotOn(bot) && '专属机器人']
    .filter(Boolean)
    .join(' + ')

export function focusText(focus: FocusState | null): string {
  if (focus === null) return '专注状态暂时取不到'
  return focus.active ? focus.status || '专注模式中' : '专注模式未开启'
}

/** Whether an update check found no new version; false if another check was already running. */
export const isUpToDate = (reply: UpdateReply | null) =>
  reply?.status === 'none' && reply.message !== UPDATE_CHECK_RUNS
