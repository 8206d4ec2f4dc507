/*
 * Keeps a list of quotes as one editable text and picks one of them for each day. The text itself
 * is what is stored; the quotes are read from it again for each reply, so an edit shows at once.
 */
import { nonBlank, str } from '../../../../src/core/tools/readers'
import type { Call } from '../../calls'
import { Refusal } from '../../router'
import type { Routes } from '../../router'
import { dayOf } from '../../time'

const FIRST = `# 一行一句：文案|作者|出处|主题
先办昨天答应客户的事|沈书岚||协作
今天发得出的货不留到明天|||鼓励
数对不上先问一句|陆承禾|仓库晨会|协作
慢一点核对，快很多返工||晨会|成长`

/**
 * Only the part before the first `|` is returned. Lines where it is blank and lines that start
 * with # are skipped, so FIRST gives four quotes.
 */
const quotesIn = (list: string) =>
  list
    .split(/\r?\n/)
    .filter((line) => nonBlank(line.split('|')[0]) !== null && !line.trim().startsWith('#'))
    .map((line) => ({ text: line.split('|')[0]?.trim() }))

/** The list of quotes, edited as one text, and the quote of the day. */
export function createQuoteRoutes(now: () => number): Routes<Call> {
  let list = FIRST
  const response = () => ({ text: list, count: quotesIn(list).length, items: quotesIn(list) })

  function admit({ session }: Call) {
    if (!['platform_admin', 'hq'].includes(session.person.role ?? ''))
      throw new Refusal(403, '只有平台管理员和总部能改')
  }

  return {
    'GET /api/admin/quotes': (call) => {
      admit(call)
      return response()
    },
    'PUT /api/admin/quotes': (call) => {
      admit(call)
      list = str(call.body.text) ?? list
      return response()
    },
    'GET /api/quote/daily': () => {
      const day = dayOf(now())
      const quotes = quotesIn(list)
      // The day's number since 1970 chooses the quote: with four quotes, day 5 gives 5 % 4 = 1,
      // the second one. An empty list gives NaN as the index, and so null.
      const quote = quotes[Math.floor(Date.parse(day) / 86_400_000) % quotes.length] ?? null
      return { day, configured: quote !== null, quote }
    },
  }
}
