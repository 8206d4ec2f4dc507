export interface CsvOptions {
  /** The text of a cell without a value. */
  readonly missing?: string
  readonly number?: (value: number) => string
  /**
   * Leaves negative numbers unescaped, and makes spreadsheets show long numbers, such as phone
   * numbers, with all their digits.
   */
  readonly keepNumbers?: boolean
  readonly lastLineEnd?: boolean
}

/**
 * Texts that a spreadsheet would run as a formula (CSV injection). They get a leading apostrophe.
 */
const FORMULA = /^\s*[=+\-@\t\r\n]/
/** Formulas in pasted cells: a spreadsheet removes leading quotes before it reads the cell. */
const PASTED_FORMULA = /^[\s"]*[=+\-@]/
const PLAIN_NUMBER = /^\s*-?\d+(\.\d+)?%?\s*$/
const LONG_DIGITS = /^\d{11,}$/

const quoted = (text: string) => `"${text.replaceAll('"', '""')}"`

const guarded = (text: string, keepNumbers: boolean, formula = FORMULA) =>
  formula.test(text) && !(keepNumbers && PLAIN_NUMBER.test(text)) ? `'${text}` : text

function cellOf(text: string, keepNumbers: boolean) {
  if (keepNumbers && LONG_DIGITS.test(text)) return `=${quoted(text)}`
  return quoted(guarded(text, keepNumbers))
}

/**
 * A table as tab-separated text for the clipboard. Spreadsheets paste it cell by cell; formulas are
 * escaped.
 */
export function tsvText(rows: readonly (readonly string[])[]): string {
  const cellText = (cell: string) =>
    guarded(cell.replace(/\r\n|[\t\r\n]/g, ' '), true, PASTED_FORMULA)
  return rows.map((row) => row.map(cellText).join('\t')).join('\n')
}

/**
 * The content of a CSV file, with a byte order mark so that spreadsheets open it as UTF-8. The
 * first row is the header.
 */
export function csvText(
  rows: readonly (readonly unknown[])[],
  { missing = '', number = String, keepNumbers = false, lastLineEnd = false }: CsvOptions = {},
): string {
  const textOf = (cell: unknown) =>
    typeof cell === 'number' ? number(cell) : String(cell ?? missing)
  const records = rows.map((row) => row.map((cell) => cellOf(textOf(cell), keepNumbers)).join(','))
  return `\uFEFF${records.join('\r\n')}${lastLineEnd ? '\r\n' : ''}`
}
