/** The person's own QQ bot, which brings reminders to their phone. */
import { filled, isObj } from '../../../../../core/tools/readers'
import { api } from '../../../../base/requests/api'

export interface QqBot {
  readonly configured: boolean
  readonly enabled: boolean
  /** Joined with the person's own QQ. */
  readonly bound: boolean
  readonly appId: string | null
  /** How the bot is doing, in the service's words. */
  readonly stateText: string | null
}

export function readQqBot(data: unknown): QqBot | null {
  if (!isObj(data)) return null
  const { configured, enabled, bound } = data
  if (typeof configured !== 'boolean' || typeof enabled !== 'boolean') return null
  if (typeof bound !== 'boolean') return null
  const appId = filled(data.app_id)
  return { configured, enabled, bound, appId, stateText: filled(data.state_text) }
}

const MY_BOT = '/api/qq/my-bot'

export const qqBotApi = Object.freeze({
  mine: () => api.get(MY_BOT),
  /** Without a secret the service keeps the one it has. */
  save: (appId: string, secret: string | null, enabled: boolean) =>
    api.put(MY_BOT, { app_id: appId, secret, enabled }),
})
