export interface TableColumn<Row> {
  /** Also the name of the slot that renders the cells if they need more than `text`. */
  key: string
  title: string
  /** In pixels. Columns without a width share the remaining space. Fixed columns need a width. */
  width?: number
  /** The smallest width in a narrow table, in pixels. The column's usual texts should fit. */
  narrow?: number
  /** The minimum width of a column without a `width`, in pixels; 120 by default. */
  minWidth?: number
  align?: 'right' | 'center'
  /**
   * Keeps the column visible while the table scrolls sideways: the row's title at the left, its
   * buttons at the right. In a narrow table only the left columns are fixed.
   */
  fixed?: 'left' | 'right' | undefined
  /** The cell's text. A missing or empty text is shown as a dash. */
  text?: (row: Row, index: number) => string | number | null | undefined
  /** Shows the text in bold, for the column that names the row. */
  bold?: boolean
  /** Wraps a long text instead of truncating it. */
  wrap?: boolean
  /** The number of columns that the cell spans, like `colspan`. */
  span?: (row: Row, index: number) => number
}

const FLEXIBLE_WIDTH = 120
/** Other columns shrink until each column without a width has at least this much space. */
const TITLE_WIDTH = 260

const widthOf = (column: TableColumn<never>) => column.width ?? column.minWidth ?? FLEXIBLE_WIDTH

/**
 * Fits the columns into `available` pixels. If there is too little space, all columns with a width
 * shrink towards `narrow`, each by the same share of the difference.
 */
export function fitColumns<Row>(
  columns: readonly TableColumn<Row>[],
  available: number,
): readonly TableColumn<Row>[] {
  let lacking = -available
  let spare = 0
  for (const { width, narrow = width ?? 0, minWidth = 0 } of columns) {
    lacking += width ?? Math.max(minWidth, TITLE_WIDTH)
    if (width !== undefined) spare += width - narrow
  }
  if (available === 0 || lacking <= 0) return columns
  const share = Math.min(1, lacking / spare)
  return columns.map((column) => {
    const { width, narrow = widthOf(column), fixed } = column
    return {
      ...column,
      fixed: fixed === 'left' ? fixed : undefined,
      ...(width === undefined
        ? { minWidth: narrow }
        : { width: Math.floor(width - (width - narrow) * share) }),
    }
  })
}

export const tableWidth = (columns: readonly TableColumn<never>[]) =>
  columns.reduce((sum, column) => sum + widthOf(column), 0)

/** The distance of each fixed column from its edge of the table, by column key. */
export function stickyOffsets(columns: readonly TableColumn<never>[], tickWidth: number) {
  const offsets = new Map<string, { side: 'left' | 'right'; px: number }>()
  let left = tickWidth
  for (const column of columns.filter((each) => each.fixed === 'left')) {
    offsets.set(column.key, { side: 'left', px: left })
    left += widthOf(column)
  }
  let right = 0
  for (const column of columns.filter((each) => each.fixed === 'right').reverse()) {
    offsets.set(column.key, { side: 'right', px: right })
    right += widthOf(column)
  }
  return offsets
}

/** The cells of a row with their `colspan`. Columns that another cell covers are left out. */
export function cellsOf<Row>(columns: readonly TableColumn<Row>[], row: Row, index: number) {
  const cells: { column: TableColumn<Row>; span: number }[] = []
  for (let at = 0; at < columns.length;) {
    const column = columns[at] as TableColumn<Row>
    const span = Math.max(1, column.span?.(row, index) ?? 1)
    cells.push({ column, span })
    at += span
  }
  return cells
}
