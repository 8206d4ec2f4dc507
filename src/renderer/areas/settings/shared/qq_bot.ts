/** The user's own QQ bot, which forwards reminders to their QQ account. */
import { nonBlank, bool } from '../../../../core/tools/readers'
import { shape } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'
import { api } from '../../../base/requests/api'

export const readQqBot = shape(
  {
    configured: bool,
    enabled: bool,
    /** Linked to the user's QQ account. */
    bound: bool,
  },
  {
    appId: nonBlank,
    /** The state of the bot, as a text from the service. */
    stateText: nonBlank,
  },
)
export type QqBot = Accepted<typeof readQqBot>

export const readQqBinding = shape({ bound: bool }, { boundAt: nonBlank })
export type QqBinding = Accepted<typeof readQqBinding>

const MY_BOT = '/api/qq/my-bot'
const BINDING = '/api/qq/binding'

export const qqBotApi = Object.freeze({
  mine: () => api.get(MY_BOT),
  /** If `secret` is null, the stored secret is kept. */
  save: (appId: string, secret: string | null, enabled: boolean) =>
    api.put(MY_BOT, { app_id: appId, secret, enabled }),
  remove: () => api.del(MY_BOT),
  binding: () => api.get(BINDING),
  unbind: () => api.del(BINDING),
})

export type QqBotApi = typeof qqBotApi
