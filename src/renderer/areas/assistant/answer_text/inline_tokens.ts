/** Prepares inline text for rendering: finds its links, and rates its figures as good or bad. */
import type { InlinePart } from './inline_parts'

export type NumTone = 'good' | 'bad' | null

export type InlineToken =
  | { readonly kind: 'text' | 'strong' | 'cite'; readonly text: string }
  | { readonly kind: 'num'; readonly text: string; readonly tone: NumTone }
  | { readonly kind: 'link'; readonly text: string; readonly url: string }

export const LINK = /\[([^\]\n]{1,200})\]\((https?:\/\/[^\s)]+)\)/g

function withLinks(text: string): InlineToken[] {
  const tokens: InlineToken[] = []
  let plain = 0
  for (const { 0: all, 1: label = '', 2: url = '', index } of text.matchAll(LINK)) {
    tokens.push(
      { kind: 'text', text: text.slice(plain, index) },
      { kind: 'link', text: label, url },
    )
    plain = index + all.length
  }
  tokens.push({ kind: 'text', text: text.slice(plain) })
  return tokens.filter((token) => token.text !== '')
}

const GAINS = /多赚|转好|见效/
const LOSSES = /亏|掉了|掉单|停滞/
const RISES = /增长|上涨|增加|提升|提高|上升|升至|增至/
const FALLS = /下降|下跌|减少|降低|下滑|跌至|降至/
/** Costs and complaints. Figures after these words aren't rated just because they rise or fall. */
const COSTS = /费(?!后)|成本|退货|退款|差评|投诉|逾期/

/** Rates a figure as good or bad by the words before it in the same clause. */
function createClause() {
  const clause = { good: false, bad: false, up: false, down: false, cost: false }
  return {
    add(text: string) {
      const begins = Math.max(...[...'，。；：\n'].map((stop) => text.lastIndexOf(stop))) + 1
      const rest = text.slice(begins)
      const matches = (before: boolean, pattern: RegExp) =>
        (begins === 0 && before) || pattern.test(rest)
      clause.good = matches(clause.good, GAINS)
      clause.bad = matches(clause.bad, LOSSES)
      clause.up = matches(clause.up, RISES)
      clause.down = matches(clause.down, FALLS)
      clause.cost = matches(clause.cost, COSTS)
    },
    tone(): NumTone {
      const good = clause.good || (clause.up && !clause.cost)
      const bad = clause.bad || (clause.down && !clause.cost)
      return good === bad ? null : good ? 'good' : 'bad'
    },
  }
}

/** The currency, plus or minus sign of a figure, at the end of the text before the figure. */
const SIGN = /(?<![A-Za-z\d])(?:[+\-−]?[¥￥][\-−]?|[+\-−])$/
/** The text between the figures of a range such as "3-5", which isn't a minus sign. */
const DASH = /^[\-−]$/

export function tokensOf(parts: readonly InlinePart[]): readonly InlineToken[] {
  const tokens: InlineToken[] = []
  const clause = createClause()
  let sign = ''
  parts.forEach(({ kind, text }, at) => {
    if (kind === 'text') {
      const signed = parts[at + 1]?.kind === 'num' && !(at > 0 && DASH.test(text))
      sign = (signed && SIGN.exec(text)?.[0]) || ''
      tokens.push(...withLinks(text.slice(0, text.length - sign.length)))
    } else if (kind === 'num') {
      tokens.push({ kind, text: sign + text, tone: clause.tone() })
      sign = ''
    } else if (kind !== 'unverified') tokens.push({ kind, text })
    clause.add(text)
  })
  return tokens
}
