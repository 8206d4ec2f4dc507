export interface CsvOptions {
  /** Stands for a cell without a value. */
  readonly missing?: string
  readonly number?: (value: number) => string
  /** Texts that are numbers stay numbers in the sheet: negative ones, and long ones to the last digit. */
  readonly keepNumbers?: boolean
  readonly lastLineEnd?: boolean
}

/** A spreadsheet would calculate such a cell, and its text may come from anybody. */
const FORMULA = /^\s*[=+\-@\t\r\n]/
/** A cell that is pasted loses its quotes first. */
const PASTED_FORMULA = /^[\s"]*[=+\-@]/
const PLAIN_NUMBER = /^-?\d+(\.\d+)?%?$/
const LONG_DIGITS = /^\d{11,}$/

const quoted = (text: string) => `"${text.replaceAll('"', '""')}"`

const guarded = (text: string, keepNumbers: boolean, formula = FORMULA) =>
  formula.test(text) && !(keepNumbers && PLAIN_NUMBER.test(text)) ? `'${text}` : text

function cellOf(text: string, keepNumbers: boolean) {
  if (keepNumbers && LONG_DIGITS.test(text)) return `=${quoted(text)}`
  return quoted(guarded(text, keepNumbers))
}

/** A table to be copied: spreadsheets take it cell by cell, and calculate nothing in it. */
export function tsvText(rows: readonly (readonly string[])[]): string {
  const cellText = (cell: string) =>
    guarded(cell.replace(/\r\n|[\t\r\n]/g, ' '), true, PASTED_FORMULA)
  return rows.map((row) => row.map(cellText).join('\t')).join('\n')
}

/** The content of a CSV file that spreadsheets open as UTF-8; the first row is the header. */
export function csvText(
  rows: readonly (readonly unknown[])[],
  { missing = '', number = String, keepNumbers = false, lastLineEnd = false }: CsvOptions = {},
): string {
  const textOf = (cell: unknown) =>
    typeof cell === 'number' ? number(cell) : String(cell ?? missing)
  const records = rows.map((row) => row.map((cell) => cellOf(textOf(cell), keepNumbers)).join(','))
  return `\uFEFF${records.join('\r\n')}${lastLineEnd ? '\r\n' : ''}`
}
