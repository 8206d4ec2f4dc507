import type { CsvOptions } from '../../../core/tools/csv'
import type { ScreenDeps } from './screen_deps'

export interface RowSheet<Row> {
  /** The file name without ".csv". */
  readonly name: string
  readonly rows: readonly Row[]
  /** The header of each column, and a function that returns its cell for a row. */
  readonly columns: readonly (readonly [head: string, cell: (row: Row) => unknown])[]
  /**
   * Why the list is incomplete, such as the text of its failed load. It is shown as an error, and
   * nothing is saved.
   */
  readonly failureText?: string | null | undefined
  /** Shown if there are no rows. */
  readonly emptyText?: string
  /** Shown when the file has been saved, followed by its folder and name. */
  readonly done?: (count: number) => string
  readonly csv?: CsvOptions
}

/** Exports the rows of a list as a CSV file, or shows why there is nothing to export. */
export function saveRows<Row>(
  { saveCsv, toast }: Pick<ScreenDeps, 'saveCsv' | 'toast'>,
  { name, rows, columns, failureText, emptyText = '现在没有可导出的行', ...more }: RowSheet<Row>,
) {
  if (failureText) return toast.error(failureText)
  if (rows.length === 0) return toast.info(emptyText)
  const lines = rows.map((row) => columns.map(([, cell]) => cell(row)))
  const done = more.done?.(rows.length) ?? `已导出 ${rows.length} 行`
  void saveCsv(`${name}.csv`, [columns.map(([head]) => head), ...lines], { ...more.csv, done })
}
