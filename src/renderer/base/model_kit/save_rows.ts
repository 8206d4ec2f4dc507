import type { CsvOptions } from '../../../core/tools/csv'
import type { ScreenDeps } from './screen_deps'

export interface RowSheet<Row> {
  /** The file's name; ".csv" comes by itself. */
  readonly name: string
  readonly rows: readonly Row[]
  /** The head of each column, with what stands below it. */
  readonly columns: readonly (readonly [head: string, cell: (row: Row) => unknown])[]
  /** Why the list isn't whole, such as the text of its failed load; then nothing is saved. */
  readonly lacks?: string | null | undefined
  /** Said when there are no rows. */
  readonly none?: string
  /** Said when the file is there; where it lies is added. */
  readonly done?: (count: number) => string
  readonly csv?: CsvOptions
}

/** Saves the rows of a list for a spreadsheet, or says why there is nothing to save. */
export function saveRows<Row>(
  { saveCsv, toast }: Pick<ScreenDeps, 'saveCsv' | 'toast'>,
  { name, rows, columns, lacks, none = '现在没有可导出的行', ...more }: RowSheet<Row>,
) {
  if (lacks) return toast.error(lacks)
  if (rows.length === 0) return toast.info(none)
  const lines = rows.map((row) => columns.map(([, cell]) => cell(row)))
  const done = more.done?.(rows.length) ?? `已导出 ${rows.length} 行`
  void saveCsv(`${name}.csv`, [columns.map(([head]) => head), ...lines], { ...more.csv, done })
}
