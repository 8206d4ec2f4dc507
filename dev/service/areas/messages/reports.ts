/*
 * Serves a morning report for each company and day, with a standard text until somebody saves
 * another. Both routes must build the key in the same way, from company id and day, or a saved
 * text isn't found again. Texts live in memory.
 */
import { isoDate } from '../../../../src/core/tools/days'
import { nonBlank, str } from '../../../../src/core/tools/readers'
import type { Call } from '../../calls'
import { Refusal } from '../../router'
import type { Routes } from '../../router'
import { scopeOf } from '../../scope'
import { dayOf } from '../../time'

const TEXT_MAX = 200

/** The morning report of each company, which people can rewrite. */
export function createReportRoutes(now: () => number): Routes<Call> {
  const texts = new Map<string, string>()

  return {
    'GET /api/ai/reports/morning': (call) => {
      // Viewers whose scope has no single company share the report `HQ`.
      const company = scopeOf(call).company?.id ?? 'HQ'
      const day = dayOf(now())
      const body = texts.get(`${company} ${day}`)
      return {
        day,
        company,
        body:
          body ?? '早上好。今天先发快超时的订单，再给两款快断货的商品下采购单；下午回访老客户。',
      }
    },

    'PUT /api/ai/reports/morning': (call) => {
      const text = str(call.body.text)
      if (text === null || text.length > TEXT_MAX) throw new Refusal(422, '正文最多 200 个字')
      // `scopeOf` reads the company from a query, but this request has it in the body.
      const query = new URLSearchParams({ company: nonBlank(call.body.company) ?? '' })
      const company = scopeOf({ viewer: call.viewer, query }).company?.id ?? 'HQ'
      const day = isoDate(call.body.day) ?? dayOf(now())
      texts.set(`${company} ${day}`, text)
      return { day, company, body: text }
    },
  }
}
