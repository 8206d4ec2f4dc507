/*
 * Keeps the last readable state of the QQ bot beside an error text, and switches its reminders
 * through the service. `toggle` works on the bot that `load` stored and replaces it with the one
 * that the service returns, so the switch moves after saving.
 */
import { shallowReactive } from 'vue'
import { appFailureText } from '../../../base/requests/status_text'
import type { SettingMeans } from './host_setting'
import { isConnected } from './preference_words'
import { readQqBot } from './qq_bot'
import type { QqBot, qqBotApi } from './qq_bot'

const UNREADABLE = '机器人状态暂时取不到'

export interface QqReminderDeps extends SettingMeans {
  readonly bots: typeof qqBotApi
}

/** Whether the person's own QQ bot passes reminders on. */
export function createQqReminder({ bots, readOnly, toast }: QqReminderDeps) {
  const state = shallowReactive({ bot: null as QqBot | null, error: '', saving: false })

  async function load() {
    const answer = await bots.mine()
    const bot = answer.ok ? readQqBot(answer.data) : null
    // A failed load keeps the earlier bot and sets the error; a readable response clears the
    // error.
    if (bot !== null) state.bot = bot
    if (!answer.ok) state.error = appFailureText(answer)
    else state.error = bot === null ? UNREADABLE : ''
  }

  async function toggle() {
    const { bot } = state
    if (!bot?.configured || bot.appId === null) {
      toast.info('还没配置专属 QQ 机器人')
      return
    }
    // Applies to switching off as well, so a disconnected bot can't be changed in either
    // direction.
    if (!isConnected(bot)) {
      toast.info('机器人尚未连接，不能启用 QQ 提醒')
      return
    }
    if (readOnly() || state.saving) return
    state.saving = true
    // The null stands for the secret, which is not changed here.
    const answer = await bots.save(bot.appId, null, !bot.enabled)
    state.saving = false
    const saved = answer.ok ? readQqBot(answer.data) : null
    if (saved === null) {
      toast.error(answer.ok ? UNREADABLE : appFailureText(answer))
      return
    }
    state.bot = saved
    toast.success(saved.enabled ? 'QQ 提醒已打开' : 'QQ 提醒已关闭')
  }

  return Object.freeze({ state, load, toggle })
}

export type QqReminder = ReturnType<typeof createQqReminder>
