/**
 * The daily quotes. The service stores them as one text with a line per quote:
 * text|author|source|topic. Blank lines and comments (#) are kept in place.
 */
import { isoDate } from '../../../../core/tools/days'
import { allEntries, countOrNull, nonBlank, isObj, obj, str } from '../../../../core/tools/readers'

export interface QuoteFields {
  text: string
  author: string
  source: string
  topic: string
}
export interface Quote extends Readonly<QuoteFields> {
  /** Its line number in the stored text, from 0. */
  readonly line: number
}

export const TOPICS = ['鼓励', '协作', '成长'] as const
export const TEXT_MAX = 18

const linesOf = (list: string) => list.split(/\r?\n/)

export const quotesOf = (list: string): readonly Quote[] =>
  linesOf(list).flatMap((line, at) => {
    const [text = '', author = '', source = '', topic = ''] = line
      .split('|')
      .map((field) => field.trim())
    const isQuote = text !== '' && !line.trim().startsWith('#')
    return isQuote ? [{ line: at, text, author, source, topic }] : []
  })

const lineOf = ({ text, author, source, topic }: QuoteFields) =>
  [text, author, source, topic].map((field) => field.trim().replaceAll('|', '／')).join('|')

/** The quotes in the list with exactly these fields. */
export const identicalQuotes = (list: string, fields: QuoteFields): readonly Quote[] =>
  quotesOf(list).filter((quote) => lineOf(quote) === lineOf(fields))

/** Returns the current line of a quote; null if the quote was changed or removed. */
function lineNow(list: string, old: Quote): number | null {
  const same = identicalQuotes(list, old)
  return (same.find(({ line }) => line === old.line) ?? same[0])?.line ?? null
}

/** The stored text with a quote added, or with `old` replaced; null if `old` is no longer in it. */
export function withQuote(list: string, fields: QuoteFields, old: Quote | null): string | null {
  const lines = linesOf(list)
  const endsBlank = lines.at(-1)?.trim() === ''
  const at = old ? lineNow(list, old) : lines.length - (endsBlank ? 1 : 0)
  if (at === null) return null
  lines[at] = lineOf(fields)
  return lines.join('\n')
}

/** Returns why a quote can't be saved; null if it can. */
export function faultOf({ text }: QuoteFields): string | null {
  const { length } = text.trim()
  if (length === 0) return '先写一句要显示的话'
  // The line would count as a comment and never be shown.
  if (text.trim().startsWith('#')) return '不能以「#」开头，这样的行不会显示'
  return length > TEXT_MAX ? '后台要求每句不超过 18 个字' : null
}

/** Returns the stored text; null if the response is malformed or its count of quotes is wrong. */
export function quoteListOf(response: unknown): string | null {
  const raw = obj(response)
  const text = str(raw?.text)
  const items = allEntries(raw?.items, (item) => nonBlank(obj(item)?.text))
  const count = countOrNull(raw?.count)
  const isWhole = text !== null && items?.length === count && quotesOf(text).length === count
  return isWhole ? text : null
}

export interface DailyQuote {
  readonly day: string
  /** Null if no quotes are set up. */
  readonly text: string | null
}

export function dailyQuoteOf(response: unknown): DailyQuote | null {
  const raw = obj(response)
  const day = isoDate(raw?.day)
  if (raw === null || day === null) return null
  if (raw.configured === false) return raw.quote === null ? { day, text: null } : null
  const text = raw.configured === true && isObj(raw.quote) ? nonBlank(raw.quote.text) : null
  return text === null ? null : { day, text }
}
