import type { QqBot } from '../../shared/qq_bot'

export const isConnected = ({ bound, stateText }: QqBot) => bound && stateText === '已连接'

/**
 * Whether the bot is set up, enabled and connected, so that it can send reminders to the user's QQ.
 */
export const isBotOn = (bot: QqBot | null) =>
  bot !== null && bot.configured && bot.enabled && isConnected(bot)

export function botTag(bot: QqBot | null, error: string): string {
  if (error) return '状态不可用'
  if (bot === null) return '读取中'
  if (!isConnected(bot)) return bot.stateText ?? '未绑定'
  return bot.enabled ? '已绑定、已连接' : '已绑定、已连接，已停用'
}

/** `canBind`: whether the user may open the screen on which bots are set up. */
export function botLine(bot: QqBot | null, error: string, canBind: boolean): string {
  if (error) return error
  if (bot === null) return '正在查绑定状态'
  if (!bot.configured)
    return `还没配置专属 QQ 机器人；${canBind ? '先去「绑定机器人」配好再来开' : '请管理员配置'}`
  if (!isConnected(bot)) return bot.stateText ?? '机器人状态暂时取不到'
  return bot.enabled ? 'OA 不在线时可由专属机器人发到本人 QQ' : '机器人已连接但提醒已停用'
}
