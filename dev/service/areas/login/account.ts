import { filled, list } from '../../../../src/core/tools/readers'
import { createDesks } from '../../calls'
import type { Call } from '../../calls'
import { Refusal } from '../../router'
import type { Routes } from '../../router'
import { stamp } from '../../time'

/** Small things around the account: bot, usage events. */
export function createAccountRoutes(now: () => number): Routes<Call> {
  const deskOf = createDesks(({ role }) => ({
    appId: role === 'service' ? null : '102874655',
    enabled: role !== 'operator',
    /** The person has written to the bot from their QQ, which connects the two. */
    boundAt: role === 'service' ? null : now(),
    updatedAt: now(),
  }))

  const botOf = ({ viewer }: Call) => {
    const { appId, enabled, boundAt, updatedAt } = deskOf(viewer)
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
      const appId = filled(call.body.app_id)
      if (!appId || !/^\d{1,64}$/.test(appId)) throw new Refusal(422, '机器人编号只能是数字')
      const desk = deskOf(call.viewer)
      if (desk.appId === null && !filled(call.body.secret)) throw new Refusal(422, '缺少机器人密码')
      if (desk.appId !== appId) desk.boundAt = null
      desk.appId = appId
      desk.enabled = call.body.enabled === true
      desk.updatedAt = now()
      return botOf(call)
    },
    'DELETE /api/qq/my-bot': ({ viewer }) => {
      Object.assign(deskOf(viewer), { appId: null, boundAt: null })
    },

    'GET /api/qq/binding': ({ viewer }) => {
      const { boundAt } = deskOf(viewer)
      return { bound: boundAt !== null, bound_at: boundAt === null ? null : stamp(boundAt) }
    },
    'DELETE /api/qq/binding': ({ viewer }) => {
      const desk = deskOf(viewer)
      const removed = desk.boundAt !== null
      desk.boundAt = null
      return { removed }
    },

    'POST /api/analytics/events': ({ body }) => ({ accepted: list(body.events).length }),
  }
}
