import { daysBetween } from '../../../../src/core/tools/days'
import type { Call } from '../../calls'
import { COMPANIES } from '../../data/companies'
import { createRandom, seedOf } from '../../data/random'
import { staffOf } from '../../data/staff'
import { Refusal } from '../../router'
import type { Routes } from '../../router'
import { HOUR, stamp } from '../../time'

/** The assistant's models, with their share of the questions and their price per 1,000 tokens. */
const MODELS = [
  { model: 'lh-deep-2', name: '深度回答', use: '经营问答、周报', share: 0.3, price: 0.024 },
  { model: 'lh-fast-2', name: '快速回答', use: '经营问答、提醒摘要', share: 0.7, price: 0.003 },
] as const

/** Statistics on the assistant's usage and its cost. */
export const createAiUsageRoutes = (now: () => number): Routes<Call> => ({
  'GET /api/admin/ai/usage': ({ session, query }) => {
    if (session.person.role !== 'platform_admin') throw new Refusal(403, '只有平台管理员能看')
    const days = 1 + (daysBetween(query.get('start') ?? '', query.get('end') ?? '') ?? 0)
    const people = staffOf(query.get('company_id')).map((person) => {
      const random = createRandom(seedOf(person.personNo))
      const asks = random.integer(0, 6) * days
      return {
        person_no: person.personNo,
        name: person.name,
        company_id: person.company,
        asks,
        cost: asks * 0.035,
        last_at: asks === 0 ? null : stamp(now() - random.integer(1, 40) * HOUR),
      }
    })
    const asks = people.reduce((sum, person) => sum + person.asks, 0)
    const models = MODELS.map(({ share, price, ...model }) => {
      const calls = Math.round(asks * share)
      const [prompt_tokens, completion_tokens] = [calls * 3_200, calls * 780]
      const cost = ((prompt_tokens + completion_tokens) / 1_000) * price
      return { ...model, calls, prompt_tokens, completion_tokens, cost }
    })
    const cost = models.reduce((sum, model) => sum + model.cost, 0)
    return {
      total: { asks, cost_text: `￥${cost.toFixed(2)}` },
      by_person: people.sort((a, b) => b.asks - a.asks),
      by_company: COMPANIES.map(({ id, name }) => ({ company_id: id, company_name: name })),
      by_model: models,
    }
  },
})
