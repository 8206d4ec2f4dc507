/** Prepares tables for `answer_table`, both those in an answer's text and those sent separately. */
import type { V2Block } from '../../answer/ai_answer'
import { blockCellText } from '../../answer/ai_answer_texts'
import { tableCellTone } from '../../answer_text/cell_tone'
import { plainText } from '../../answer_text/inline_parts'
import { REF_COLUMN } from '../../answer_text/sources'
import type { InlineRun, TextTable } from '../../answer_text/text_blocks'
import type { Sheet } from '../../records/table_files'

export interface AnswerCell {
  readonly text: string
  /** Formatted text, shown instead of `text`. */
  readonly parts?: InlineRun
  /** A second line, such as the shop of a customer. */
  readonly below?: string
  readonly tone?: 'good' | 'bad' | 'missing' | null
}

export interface AnswerColumn {
  readonly title: string
  /** Whether all values of the column are numbers, which are aligned to the right. */
  readonly numeric: boolean
  readonly isStatus?: boolean
  /** In characters; the columns share the table's width in proportion. */
  readonly width: number
}

export interface TableView {
  readonly title: string
  readonly note: string
  readonly columns: readonly AnswerColumn[]
  readonly count: number
  /** Computed on demand, as long tables show only their first rows. */
  readonly cellsOf: (row: number) => readonly AnswerCell[]
  /** The source ID of a row, empty if it has none. Null for tables in the text. */
  readonly refOf: ((row: number) => string) | null
  /** The complete table with its original values, to be copied or exported. */
  readonly sheet: Sheet
}

export const MISSING = '缺数'
const isMissing = (text: string) => ['', '—', MISSING].includes(text.trim())

const FIGURE =
  /^[+\-−]?\s?[¥￥]?\s?[-−]?\d[\d,]*(?:\.\d+)?\s?(?:%|％|万元|元|万|单|件|个|次|笔|倍|天|个百分点)?$/

/** Whether there are values and all of them are numbers. Missing values are ignored. */
function isNumeric(cells: readonly string[]): boolean {
  const present = cells.filter((cell) => !isMissing(cell))
  return present.length > 0 && present.every((cell) => FIGURE.test(cell.trim()))
}

const [NARROWEST, WIDEST] = [8, 30]
/** Space between two columns, in characters. */
const GAP = 3

/** Counts Chinese characters twice, as they are twice as wide as others. */
const widthOf = (text: string) => text.length + (text.match(/[^\x00-\xff]/g)?.length ?? 0)

const widthFor = (texts: readonly string[]) =>
  Math.min(
    WIDEST,
    texts.reduce((most, text) => Math.max(most, widthOf(text)), NARROWEST),
  ) + GAP

/**
 * Prepares a table in the text. Only its head and first row decide the column widths, so that the
 * widths don't change while rows are added.
 */
export function textTable({ head, rows }: TextTable): TableView {
  const titles = head.map(plainText)
  const texts = rows.map((row) => row.map(plainText))
  return {
    title: '',
    note: '',
    columns: titles.map((title, at) => ({
      title,
      numeric: isNumeric(texts.map((row) => row[at] ?? '')),
      width: widthFor([title, texts[0]?.[at] ?? '']),
    })),
    count: rows.length,
    cellsOf: (row) =>
      titles.map((_, at) => ({ text: texts[row]?.[at] ?? '', parts: rows[row]?.[at] ?? [] })),
    refOf: null,
    sheet: { title: 'AI回答表格', columns: titles, rows: texts },
  }
}

const SHOP_COLUMNS = ['店铺', '来源店铺', '门店']

export function dataTable({ title, note, ref, columns, rows, columnMeta }: V2Block): TableView {
  const shop = columns.findIndex((name) => SHOP_COLUMNS.includes(name))
  const shown = columns.flatMap((name, at) => (name === REF_COLUMN || at === shop ? [] : [at]))
  const ofColumn = (at: number) => rows.map((row) => row[at] ?? '')
  const shownText = (text: string) => (isMissing(text) ? MISSING : blockCellText(text))

  return {
    title,
    note,
    columns: shown.map((at, place) => {
      const name = columns[at] ?? ''
      const texts = ofColumn(at)
      const below = place === 0 && shop >= 0 ? ofColumn(shop) : []
      return {
        title: name,
        numeric: isNumeric(texts),
        isStatus: /状态|进度/.test(name),
        width: widthFor([name, ...[...texts, ...below].map(shownText)]),
      }
    }),
    count: rows.length,
    cellsOf: (row) =>
      shown.map((at, place) => {
        const raw = rows[row]?.[at] ?? ''
        return {
          text: shownText(raw),
          tone: isMissing(raw) ? 'missing' : tableCellTone(raw, columnMeta[at]),
          ...(place === 0 &&
            shop >= 0 && {
              below: isMissing(rows[row]?.[shop] ?? '') ? '店铺缺数' : rows[row]?.[shop],
            }),
        }
      }),
    refOf: (row) => (columns[0] === REF_COLUMN ? (rows[row]?.[0] ?? '').trim() : ref.trim()),
    sheet: { title, columns, rows },
  }
}
