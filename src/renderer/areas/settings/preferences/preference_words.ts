/*
 * Words the tag and the line about the QQ bot, the summary of the reminders, and the focus and
 * update states. `isBotOn` builds on `isConnected`, so the tag, the line, the summary and the list
 * of channels agree on when a bot is connected.
 */
import type { FocusState } from '../../../../core/focus'
import { UPDATE_CHECK_RUNS } from '../../../../shared/records'
import type { UpdateReply } from '../../../../shared/records'
import type { PopupVoicePrefs } from '../../../../shared/voice'
import { voiceName } from '../../../base/voice/voice_names'
import type { QqBot } from './qq_bot'

/**
 * Compares with the exact wording of the state, so another wording for the same state would count
 * as disconnected.
 */
export const isConnected = ({ bound, stateText }: QqBot) => bound && stateText === '已连接'

/** Whether reminders reach the person's QQ now. */
export const isBotOn = (bot: QqBot | null) =>
  bot !== null && bot.configured && bot.enabled && isConnected(bot)

/**
 * An error wins even if a bot is at hand. The connection comes before `enabled`, so a disabled bot
 * that lost its connection shows the connection state.
 */
export function botTag(bot: QqBot | null, error: string): string {
  if (error) return '状态不可用'
  if (bot === null) return '读取中'
  if (!isConnected(bot)) return bot.stateText ?? '未绑定'
  return bot.enabled ? '已绑定、已连接' : '已绑定、已连接，已停用'
}

/**
 * Unlike the tag, this shows the error itself and tells a bot that is not configured from one that
 * is not connected.
 */
export function botLine(bot: QqBot | null, error: string): string {
  if (error) return error
  if (bot === null) return '正在查绑定状态'
  if (!bot.configured) return '还没配置专属 QQ 机器人；先去「绑定机器人」配好再来开'
  if (!isConnected(bot)) return bot.stateText ?? '机器人状态暂时取不到'
  return bot.enabled ? 'OA 不在线时可由专属机器人发到本人 QQ' : '机器人已连接但提醒已停用'
}

export interface ReminderWays {
  readonly popupVoice: PopupVoicePrefs | null
  readonly voice: string | null
  readonly bot: QqBot | null
  readonly focus: FocusState | null
}

/**
 * Null means that the setting is unknown, which is kept apart from speech that is switched off.
 */
function speechPart({ popupVoice, voice }: ReminderWays): string {
  if (popupVoice === null) return '语音提醒暂时取不到'
  if (!popupVoice.enabled) return '语音关着，只响提示音'
  return voice === null ? '语音开着，音色暂时取不到' : `语音开着，音色「${voiceName(voice)}」`
}

/** All settings in one sentence. */
export function conclusionOf(ways: ReminderWays): string {
  const qq = isBotOn(ways.bot) ? 'QQ 提醒开着' : 'QQ 提醒没开'
  const focus = ways.focus?.active ? '专注模式进行中' : '专注模式没开'
  return `${speechPart(ways)}；${qq}；${focus}。`
}

/**
 * Entries that are off become false or undefined and are filtered out before joining, so no stray
 * ' + ' remains.
 */
export const reminderChannels = ({ popupVoice, bot }: ReminderWays): string =>
  ['OA 弹窗', popupVoice?.enabled && '语音提醒', isBotOn(bot) && '专属机器人']
    .filter(Boolean)
    .join(' + ')

export function focusText(focus: FocusState | null): string {
  // An active mode with an empty status still gets a text, hence `||` below instead of `??`.
  if (focus === null) return '专注状态暂时取不到'
  return focus.active ? focus.status || '专注模式中' : '专注模式未开启'
}

/** Whether the last look for updates found that there is none; one that didn't look says nothing. */
export const isUpToDate = (reply: UpdateReply | null) =>
  reply?.status === 'none' && reply.message !== UPDATE_CHECK_RUNS
