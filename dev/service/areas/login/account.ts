import { randomUUID } from 'node:crypto'
import { filled, list } from '../../../../src/core/tools/readers'
import { createDesks } from '../../calls'
import type { Call } from '../../calls'
import { Refusal } from '../../router'
import type { Routes } from '../../router'
import { dayOf, stamp } from '../../time'

const QUOTES = [
  '先把昨天答应客户的事办完，再看新的。',
  '今天发得出的货，不留到明天。',
  '数对不上的时候，先问一句，别先改表。',
  '老客户的一句抱怨，比十个新访客更值钱。',
  '慢一点核对，快很多返工。',
  '库存是钱，放着不动就是在花钱。',
  '问题写清楚，就已经解决了一半。',
]

/** Small things around the account: bot, drawing ticket, daily quote, usage events. */
export function createAccountRoutes(now: () => number): Routes<Call> {
  const deskOf = createDesks(({ role }) => ({
    appId: role === 'service' ? null : '102874655',
    enabled: role !== 'operator',
    updatedAt: now(),
  }))

  const botOf = ({ viewer }: Call) => {
    const { appId, enabled, updatedAt } = deskOf(viewer)
    return {
      configured: appId !== null,
      enabled: appId !== null && enabled,
      bound: appId !== null,
      app_id: appId,
      state_text: appId === null ? '未绑定' : '已连接',
      updated_at: stamp(updatedAt),
    }
  }

  return {
    'GET /api/qq/my-bot': botOf,

    'PUT /api/qq/my-bot': (call) => {
      const appId = filled(call.body.app_id)
      if (!appId || !/^\d{1,64}$/.test(appId)) throw new Refusal(422, '机器人编号只能是数字')
      const desk = deskOf(call.viewer)
      desk.appId = appId
      desk.enabled = call.body.enabled === true
      desk.updatedAt = now()
      return botOf(call)
    },

    'POST /api/pixora/launch-ticket': ({ body }) => {
      if (!filled(body.code_challenge)) throw new Refusal(422, '缺少校验码')
      return { ticket: randomUUID(), expires_in: 60 }
    },

    'GET /api/quote/daily': () => {
      const day = dayOf(now())
      const text = QUOTES[Math.floor(Date.parse(day) / 86_400_000) % QUOTES.length]
      return { day, configured: true, quote: { text } }
    },

    'POST /api/analytics/events': ({ body }) => ({ accepted: list(body.events).length }),
  }
}
