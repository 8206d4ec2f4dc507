/** The user's own bot, which sends their reminders to QQ while the client is closed. */
import { bool, obj } from '../../../../core/tools/readers'
import type { QqBinding, QqBot } from '../../settings/shared/qq_bot'

/** Whether there was a binding to remove; null if the response doesn't say. */
export const removedOf = (response: unknown) => bool(obj(response)?.removed)

const NUMBER = /^\d{1,64}$/

export interface BotFields {
  appId: string
  secret: string
  enabled: boolean
}

/** Checks the fields; null if they can be saved. */
export function faultOf({ appId, secret }: BotFields, { configured }: QqBot) {
  if (!NUMBER.test(appId.trim()))
    return { text: '请填写正确的机器人编号，只能填写数字', fields: ['appId'] as const }
  if (!configured && secret === '')
    return { text: '首次配置请填写机器人密码', fields: ['secret'] as const }
  return null
}

export function connectionText(binding: QqBinding | null, bot: QqBot | null): string {
  if (binding === null) return '暂未提供'
  if (binding.bound) return '已连上'
  return bot?.configured ? '还没连上' : '未配置'
}

export function enabledText(bot: QqBot | null): string {
  if (bot === null) return '暂未提供'
  if (!bot.configured) return '未配置'
  return bot.enabled ? '已启用' : '未启用'
}

/** The next step in setting up reminders on QQ; empty if there is none. */
export function hintOf(binding: QqBinding | null, bot: QqBot | null): string {
  if (bot?.configured === false)
    return '还没配置你的专属 QQ 机器人，没有它收不到 QQ 提醒。点下面「配置我的机器人」填机器人编号和密码。'
  return bot?.configured && binding?.bound === false
    ? '机器人已经配好了，还差最后一步：用你的 QQ 给这个机器人随便发一句话就自动连上，不用点任何按钮。QQ 提醒是选配，不连也不影响在客户端里收消息。'
    : ''
}
