/**
 * Parses the text of an answer into blocks: simple Markdown, the headings of Chinese business
 * reports ("一、", "【结论】"), and blocks that follow a sentence without a line break.
 */
import { inlineParts } from './inline_parts'
import type { InlinePart } from './inline_parts'
import { stablePrefix } from './stable_prefix'

export type InlineRun = readonly InlinePart[]

export type TextBlock =
  | {
      readonly kind: 'heading'
      readonly level: number
      readonly parts: InlineRun
      /** Set if the heading is a bold line without "#". */
      readonly bold?: true
    }
  | { readonly kind: 'rule' }
  | TextTable
  /** A note that `count` figures of the table above could not be verified. */
  | { readonly kind: 'unverifiedNote'; readonly count: number }
  | TextList
  | { readonly kind: 'quote' | 'note'; readonly parts: InlineRun }
  | { readonly kind: 'para'; readonly parts: InlineRun; readonly key: boolean }

export interface TextTable {
  readonly kind: 'table'
  readonly head: readonly InlineRun[]
  readonly rows: readonly (readonly InlineRun[])[]
}

export interface TextList {
  readonly kind: 'list'
  readonly ordered: boolean
  /** The number written before the first item; 1 for bullets. */
  readonly start: number
  /** Whether the list is indented. */
  readonly nested: boolean
  readonly items: readonly InlineRun[]
}

const GLUED =
  /([。！？；：])(?=\s*(?:#{1,3}\s|[-*•·]\s|\d{1,2}(?:\.\s|[、)）])|\|.*\||\*\*[^*\n]{1,40}\*\*[:：]?\s*$))/g

const splitGluedLines = (text: string) =>
  text
    .split(/\r?\n/)
    .flatMap((line) =>
      line.trimStart().startsWith('|') ? [line] : line.replace(GLUED, '$1\n').split('\n'),
    )

const HEADING = /^(#{1,6})\s+(.+)$/
const ENCLOSED = /^\*\*([^*]+)\*\*$/
const BOLD_LINE = /^\*\*([^*]+)\*\*[:：]?$/
const ORDINAL = /^(?:[一二三四五六七八九十]+、|（[一二三四五六七八九十]+）)\S.{0,28}$/
const BRACKET = /^【([^】]{1,16})】\s*(.*)$/
const RULE = /^(?:-{3,}|\*{3,}|_{3,})$/
const COUNT_NOTE = /^[（(]?\s*表中\s*(\d+)\s*个数未核实\s*[）)]?$/
const BULLET = /^[-*•·]\s+(.+)$/
const NUMBERED = /^(\d{1,2})(?:\.\s+|[、)）]\s*)(.+)$/
const NOTE = /^(?:(?:注|说明|备注|来源)[:：]|数据来源|\*注)/
const KEY = /^(?:\*\*)?(?:结论|总结|综上|总体来看|整体来看|建议|核心结论|一句话)/

/** Text after a row's last "|": marks the row as unverified, or counts the unverified figures. */
const REMARK = /^\s*[（(]\s*(?:未核实|表中\s*(\d+)\s*个数未核实)\s*[）)]$/

export interface TableRow {
  readonly text: string
  readonly unverified: boolean
  readonly note: number | null
}

/** Reads a table row and the remark after it. Null for any other line. */
export function tableRowOf(line: string): TableRow | null {
  const trimmed = line.trim()
  const end = trimmed.lastIndexOf('|') + 1
  if (!trimmed.startsWith('|') || end < 2) return null
  const text = trimmed.slice(0, end)
  if (end === trimmed.length) return { text, unverified: false, note: null }
  const remark = REMARK.exec(trimmed.slice(end))
  if (!remark) return null
  const note = remark[1] === undefined ? null : Number(remark[1])
  return { text, unverified: note === null, note }
}

const cellsOf = (row: string) =>
  row
    .slice(1, -1)
    .split('|')
    .map((cell) => cell.trim())

const isSeparator = (cells: readonly string[]) =>
  cells.every((cell) => /^(?:-{2,}|:-+:?|-+:)$/.test(cell))

const itemOf = (sign: RegExp) => (line: string) => sign.exec(line.trim())

const endsParagraph = (line: string) => {
  const text = line.trim()
  return (
    text === '' ||
    [BOLD_LINE, BRACKET, COUNT_NOTE, NOTE, BULLET, NUMBERED, RULE].some((sign) =>
      sign.test(text),
    ) ||
    HEADING.test(line) ||
    line.startsWith('>') ||
    tableRowOf(line) !== null
  )
}

const headingOf = (text: string, level = 3) => ({
  kind: 'heading' as const,
  level,
  parts: inlineParts(text.replace(ENCLOSED, '$1')),
})

/** Parses a block that is always a single line, such as a heading. Null for other lines. */
function lineBlock(text: string): TextBlock | null {
  const heading = HEADING.exec(text)
  if (heading) return headingOf(heading[2] ?? '', Math.min(heading[1]?.length ?? 1, 3))
  const bold = BOLD_LINE.exec(text)?.[1]
  if (bold) return { ...headingOf(bold.trim()), bold: true }
  if (ORDINAL.test(text)) return headingOf(text)
  if (RULE.test(text)) return { kind: 'rule' }
  const count = COUNT_NOTE.exec(text)?.[1]
  if (count) return { kind: 'unverifiedNote', count: Number(count) }
  return NOTE.test(text) ? { kind: 'note', parts: inlineParts(text.replace(/^\*/, '')) } : null
}

/** Returns the table, unless all rows are separators, and any note on its unverified figures. */
function tableBlocks(rows: readonly TableRow[]): TextBlock[] {
  const count = rows.findLast(({ note }) => note !== null)?.note ?? null
  const [head, ...body] = rows
    .map(({ text }) => cellsOf(text))
    .filter((cells) => !isSeparator(cells))
    .map((cells) => cells.map(inlineParts))
  return [
    ...(head ? [{ kind: 'table', head, rows: body } as const] : []),
    ...(count === null ? [] : [{ kind: 'unverifiedNote', count } as const]),
  ]
}

const NESTED = /^(?: {2}|\t)/

function listBlock(items: readonly RegExpExecArray[], ordered: boolean, first: string): TextBlock {
  const start = ordered ? Number(items[0]?.[1]) : 1
  return {
    kind: 'list',
    ordered,
    start,
    nested: NESTED.test(first),
    items: items.map((item) => inlineParts(item.at(-1) ?? '')),
  }
}

function paragraph(lines: readonly string[]): TextBlock {
  const text = lines.join('\n')
  return { kind: 'para', parts: inlineParts(text), key: KEY.test(text.trim()) }
}

const quotedText = (line: string) => /^\s*>\s?(.*)$/.exec(line)?.[1] ?? null

/** Parses a text. With `growing`, the last line is cut where its format isn't certain yet. */
export function answerBlocks(text: string, growing = false): readonly TextBlock[] {
  const lines = splitGluedLines(text)
  if (growing) lines.push(stablePrefix(lines.pop() ?? ''))
  const blocks: TextBlock[] = []
  let at = 0

  /** Applies `read` to the next lines until it returns null, and returns the results. */
  function take<T>(read: (line: string) => T | null): T[] {
    const taken: T[] = []
    for (let line = lines[at]; line !== undefined; line = lines[(at += 1)]) {
      const found = read(line)
      if (found === null) break
      taken.push(found)
    }
    return taken
  }

  while (at < lines.length) {
    const line = lines[at] ?? ''
    const trimmed = line.trim()
    const block = lineBlock(trimmed)
    const bracket = BRACKET.exec(trimmed)
    if (block || bracket || trimmed === '') {
      if (block) blocks.push(block)
      else if (bracket) blocks.push(headingOf(bracket[1]?.trim() ?? ''))
      if (bracket?.[2] && !block) lines[at] = bracket[2]
      else at += 1
    } else if (tableRowOf(line)) blocks.push(...tableBlocks(take(tableRowOf)))
    else if (BULLET.test(trimmed)) blocks.push(listBlock(take(itemOf(BULLET)), false, line))
    else if (NUMBERED.test(trimmed)) blocks.push(listBlock(take(itemOf(NUMBERED)), true, line))
    else if (quotedText(line) !== null)
      blocks.push({ kind: 'quote', parts: inlineParts(take(quotedText).join('\n')) })
    else {
      at += 1
      blocks.push(paragraph([line, ...take((next) => (endsParagraph(next) ? null : next))]))
    }
  }
  const last = blocks.at(-1)
  if (growing && last?.kind === 'table' && last.rows.length === 0) blocks.pop()
  return blocks
}
