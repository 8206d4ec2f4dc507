/** The words of an answer without their marks, for whoever reads them elsewhere. */
import { blocksOf } from './growing_text'
import type { AnswerBlock } from './growing_text'
import { LINK } from './inline_tokens'
import type { InlineRun } from './text_blocks'

const LINE_BREAK = /<br\s*\/?>/gi
/** A tag has a name, and attributes that have values; "A<B …" is text. */
const TAG = /<\/?[a-z][a-z\d]*(?:\s+[a-z-]+=(?:"[^"]*"|'[^']*'|[^\s"'>]+))*\s*\/?>/gi

const wordsOf = (run: InlineRun) =>
  run
    .map(({ kind, text }) => (kind === 'unverified' ? '（未核实）' : text))
    .join('')
    .replace(LINE_BREAK, '\n')
    .replace(TAG, '')
    .replace(LINK, '$1 $2')

/** A spreadsheet takes it as a table, too. */
const rowText = (cells: readonly InlineRun[]) =>
  cells.map((cell) => wordsOf(cell).replace(/\s+/g, ' ')).join('\t')

function textOf(block: AnswerBlock): string {
  switch (block.kind) {
    case 'heading':
      return `\n${wordsOf(block.parts)}`
    case 'table':
      return [block.head, ...block.rows].map(rowText).join('\n')
    case 'list':
      return block.items
        .map((item, at) => {
          const sign = block.ordered ? `${block.start + at}.` : '·'
          return `${block.nested ? '  ' : ''}${sign} ${wordsOf(item)}`
        })
        .join('\n')
    case 'code':
      return block.code
    case 'unverifiedNote':
      return `表中 ${block.count} 个数未核实`
    case 'rule':
      return ''
    default:
      return wordsOf(block.parts)
  }
}

export const plainWords = (text: string) => blocksOf(text).map(textOf).join('\n').trim()
