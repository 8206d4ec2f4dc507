/**
 * The daily quotes. The service keeps them as one text, a line each: text|author|source|topic.
 * Blank lines and those that begin with # hold none, and stay where they are.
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
  /** Its line in the whole text. */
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

/** The quotes of a list that say just this. */
export const likeQuote = (list: string, fields: QuoteFields): readonly Quote[] =>
  quotesOf(list).filter((quote) => lineOf(quote) === lineOf(fields))

/** Where a quote stands by now: others may have added lines above it. Null when it is gone. */
function lineNow(list: string, old: Quote): number | null {
  const same = likeQuote(list, old)
  return (same.find(({ line }) => line === old.line) ?? same[0])?.line ?? null
}

/**
 * The whole text with one more quote, or with another one in the place of an old one; null when the
 * old one is no longer there.
 */
export function withQuote(list: string, fields: QuoteFields, old: Quote | null): string | null {
  const lines = linesOf(list)
  const isOpen = lines.at(-1)?.trim() === ''
  const at = old ? lineNow(list, old) : lines.length - (isOpen ? 1 : 0)
  if (at === null) return null
  lines[at] = lineOf(fields)
  return lines.join('\n')
}

/** What is wrong with a quote; null when it can be saved. */
export function faultOf({ text }: QuoteFields): string | null {
  const { length } = text.trim()
  if (length === 0) return '先写一句要显示的话'
  // The list would take it for a note, and never show it.
  if (text.trim().startsWith('#')) return '不能以「#」开头，这样的行不会显示'
  return length > TEXT_MAX ? '后台要求每句不超过 18 个字' : null
}

/** The whole text, when the service counts the same quotes in it. */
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
  /** Null when none is set up. */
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
