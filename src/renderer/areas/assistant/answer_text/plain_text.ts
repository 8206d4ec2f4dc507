/** The text of an answer without Markdown and HTML, to be copied, exported or stored. */
import { tsvText } from '../../../../core/tools/csv'
import { LINK } from './inline_tokens'
import { blocksOf } from './streaming_text'
import type { AnswerBlock } from './streaming_text'
import type { InlineRun } from './text_blocks'

const LINE_BREAK = /<br\s*\/?>/gi
/** Matches HTML tags. Attributes need a value, so that text such as "A<B and C>D" isn't removed. */
const TAG = /<\/?[a-z][a-z\d]*(?:\s+[a-z-]+=(?:"[^"]*"|'[^']*'|[^\s"'>]+))*\s*\/?>/gi

const textOfRun = (run: InlineRun) =>
  run
    .map(({ kind, text }) => (kind === 'unverified' ? '（未核实）' : text))
    .join('')
    .replace(LINE_BREAK, '\n')
    .replace(TAG, '')
    .replace(LINK, '$1 $2')

type Table = Extract<AnswerBlock, { kind: 'table' }>

const cellsOf = ({ head, rows }: Table) =>
  [head, ...rows].map((row) => row.map((cell) => textOfRun(cell).replace(/\s+/g, ' ')))

function textOf(block: Exclude<AnswerBlock, Table>): string {
  switch (block.kind) {
    case 'heading':
      return `\n${textOfRun(block.parts)}`
    case 'list':
      return block.items
        .map((item, at) => {
          const sign = block.ordered ? `${block.start + at}.` : '·'
          return `${block.nested ? '  ' : ''}${sign} ${textOfRun(item)}`
        })
        .join('\n')
    case 'code':
      return block.code
    case 'unverifiedNote':
      return `表中 ${block.count} 个数未核实`
    case 'rule':
      return ''
    default:
      return textOfRun(block.parts)
  }
}

const convert = (text: string, tableText: (rows: readonly (readonly string[])[]) => string) =>
  blocksOf(text)
    .map((block) => (block.kind === 'table' ? tableText(cellsOf(block)) : textOf(block)))
    .join('\n')
    // Keep leading tabs: they are the empty first cells of a table.
    .replace(/^[\n ]+/, '')
    .trimEnd()

export const withoutMarkup = (text: string) =>
  convert(text, (rows) => rows.map((row) => row.join('\t')).join('\n'))

/** For the clipboard. Pasted into a spreadsheet, tables fill its cells, and formulas don't run. */
export const clipboardText = (text: string) => convert(text, tsvText)
