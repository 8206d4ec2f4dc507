/*
 * Loads the user's QQ bot and switches its reminders. The bot is held in one place, the load
 * `mine`, and `state` derives its fields from there, so a new load and a saved toggle reach the
 * screen in the same way.
 */
import { computed, reactive } from 'vue'
import type { SettingDeps } from '../../../../base/model_kit/host_setting'
import { createLoad } from '../../../../base/model_kit/load'
import { readResponse } from '../../../../base/model_kit/load_result'
import { appFailureText, withMalformedText } from '../../../../base/requests/status_text'
import { readQqBot } from '../../shared/qq_bot'
import type { QqBotApi } from '../../shared/qq_bot'
import { isConnected } from './qq_bot_texts'

const failureText = withMalformedText(appFailureText, '机器人状态暂时取不到')

export interface QqReminderDeps extends SettingDeps {
  readonly bots: Pick<QqBotApi, 'mine' | 'save'>
}

/** Shows and changes whether the user's own QQ bot forwards reminders. */
export function createQqReminder({ bots, readOnly, toast }: QqReminderDeps) {
  const mine = createLoad({
    ask: async () => readResponse(await bots.mine(), readQqBot, failureText),
  })
  // `reactive` unwraps the computed values, so `state.bot` is the bot itself. It follows `mine`
  // and is not assigned directly.
  const state = reactive({
    bot: computed(() => mine.state.data),
    error: computed(() => mine.state.text),
    saving: false,
  })

  async function toggle() {
    const { bot } = state
    if (!bot?.configured || bot.appId === null) {
      toast.info('还没配置专属 QQ 机器人')
      return
    }
    if (!isConnected(bot)) {
      toast.info('机器人尚未连接，不能启用 QQ 提醒')
      return
    }
    // Comes after the hints above, so these appear in read-only mode as well.
    if (readOnly() || state.saving) return
    state.saving = true
    const response = await bots.save(bot.appId, null, !bot.enabled)
    state.saving = false
    // Null covers a failed request and an unreadable response. `mine` is then left alone, so the
    // switch keeps its position.
    const { data: saved, text } = readResponse(response, readQqBot, failureText)
    if (saved === null) {
      toast.error(text)
      return
    }
    mine.change(() => saved)
    toast.success(saved.enabled ? 'QQ 提醒已打开' : 'QQ 提醒已关闭')
  }

  return Object.freeze({ state, mine, toggle })
}

export type QqReminder = ReturnType<typeof createQqReminder>
