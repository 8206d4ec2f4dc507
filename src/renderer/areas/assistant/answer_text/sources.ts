/** Lists the sources of an answer: its tables and charts, and references in its text. */
import { nonBlank, validEntries, obj } from '../../../../core/tools/readers'
import type { V2Answer, V2Block } from '../answer/ai_answer'
import { evidenceRefOf } from './inline_parts'
import { createTextReader } from './streaming_text'
import type { AnswerBlock } from './streaming_text'
import type { InlineRun } from './text_blocks'

export interface SourceRow {
  readonly ref: string
  readonly title: string
  readonly kind: 'table' | 'chart' | 'text'
  /** A preview of the source, such as the first row of a table. */
  readonly line: string
}

/** Title of the table column with the source ID of each row. */
export const REF_COLUMN = '编号'
const MOST_LABELS = 4

const lineOf = (cells: readonly string[]) => cells.join(' · ')

function chartLine(chart: unknown): string {
  const labels = validEntries(obj(chart)?.labels, nonBlank)
  if (labels.length === 0) return '数据图'
  const more = labels.length > MOST_LABELS ? ' …' : ''
  return lineOf(['数据图', labels.slice(0, MOST_LABELS).join(' / ') + more])
}

function blockRows({ kind, ref, title, columns, rows, chart }: V2Block): SourceRow[] {
  if (kind === 'chart') return [{ ref, title, kind, line: chartLine(chart) }]
  const withRefs = columns[0] === REF_COLUMN
  const [first] = rows
  const tableLine = first ? lineOf(withRefs ? first.slice(1) : first) : '表格 · 0 行'
  if (!withRefs) return [{ ref, title, kind, line: tableLine }]
  return rows.map(([own = '', ...cells]) => ({
    ref: own,
    title,
    kind,
    line: lineOf(cells) || tableLine,
  }))
}

function runsOf(block: AnswerBlock): readonly InlineRun[] {
  if (block.kind === 'list') return block.items
  return 'parts' in block ? [block.parts] : []
}

const citedIn = (block: AnswerBlock) =>
  runsOf(block)
    .flat()
    .flatMap(({ kind, text }) => (kind === 'cite' && evidenceRefOf(text)) || [])

/**
 * Returns a function that lists the sources of an answer. It can be called repeatedly while the
 * answer streams, as only new blocks of text are searched for references.
 */
export function createSourceReader() {
  const read = createTextReader()
  const cited = new WeakMap<AnswerBlock, readonly string[]>()
  const refsOf = (block: AnswerBlock) => {
    const refs = cited.get(block) ?? citedIn(block)
    cited.set(block, refs)
    return refs
  }
  return ({ blocks, text }: Pick<V2Answer, 'blocks' | 'text'>): readonly SourceRow[] => {
    const found = new Map<string, SourceRow>()
    const add = (row: SourceRow) => {
      if (row.ref.trim() !== '' && !found.has(row.ref)) found.set(row.ref, row)
    }
    blocks.flatMap(blockRows).forEach(add)
    const line = '正文里这个数字的取数依据'
    for (const ref of read(text, false).flatMap(refsOf))
      add({ ref, title: '回答正文引用', kind: 'text', line })
    return [...found.values()]
  }
}
