import { nonBlank, list } from '../../../../src/core/tools/readers'
import { createPerViewer } from '../../calls'
import type { Call } from '../../calls'
import { Refusal } from '../../router'
import type { Routes } from '../../router'
import { stamp } from '../../time'

/** Routes for the QQ bot and for usage events. */
export function createAccountRoutes(now: () => number): Routes<Call> {
  const storeOf = createPerViewer(({ role }) => ({
    appId: role === 'service' ? null : '102874655',
    enabled: role !== 'operator',
    /** When the person connected their QQ account, by writing to the bot. */
    boundAt: role === 'service' ? null : now(),
    updatedAt: now(),
  }))

  const botOf = ({ viewer }: Call) => {
    const { appId, enabled, boundAt, updatedAt } = storeOf(viewer)
    return {
      configured: appId !== null,
      enabled: appId !== null && enabled,
      bound: boundAt !== null,
      app_id: appId,
      state_text: boundAt === null ? '未绑定' : '已连接',
      updated_at: stamp(updatedAt),
    }
  }

  return {
    'GET /api/qq/my-bot': botOf,

    'PUT /api/qq/my-bot': (call) => {
      const appId = nonBlank(call.body.app_id)
      if (!appId || !/^\d{1,64}$/.test(appId)) throw new Refusal(422, '机器人编号只能是数字')
      const store = storeOf(call.viewer)
      if (store.appId === null && !nonBlank(call.body.secret))
        throw new Refusal(422, '缺少机器人密码')
      if (store.appId !== appId) store.boundAt = null
      store.appId = appId
      store.enabled = call.body.enabled === true
      store.updatedAt = now()
      return botOf(call)
    },
    'DELETE /api/qq/my-bot': ({ viewer }) => {
      Object.assign(storeOf(viewer), { appId: null, boundAt: null })
    },

    'GET /api/qq/binding': ({ viewer }) => {
      const { boundAt } = storeOf(viewer)
      return { bound: boundAt !== null, bound_at: boundAt === null ? null : stamp(boundAt) }
    },
    'DELETE /api/qq/binding': ({ viewer }) => {
      const store = storeOf(viewer)
      const removed = store.boundAt !== null
      store.boundAt = null
      return { removed }
    },

    'POST /api/analytics/events': ({ body }) => ({ accepted: list(body.events).length }),
  }
}
