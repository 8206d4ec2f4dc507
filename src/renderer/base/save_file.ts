import { csvText } from '../../core/tools/csv'
import type { CsvOptions } from '../../core/tools/csv'

const CSV_TYPE = 'text/csv;charset=utf-8'
const RELEASE_MS = 1000

/** Hands a file to the person's downloads. */
export function saveFile(name: string, content: BlobPart, type = CSV_TYPE) {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(new Blob([content], { type }))
  link.download = name
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), RELEASE_MS)
}

/** Saves a table; the first row is the header. */
export const saveCsv = (name: string, rows: Parameters<typeof csvText>[0], options?: CsvOptions) =>
  saveFile(name, csvText(rows, options))
