export interface TableColumn<Row> {
  /** Also the name of the slot that draws the cells, where `text` isn't enough. */
  key: string
  title: string
  /** In pixels. Columns without a width share what is left; fixed columns need one. */
  width?: number
  /** What a column without a width takes at least; 120 when not given. */
  minWidth?: number
  align?: 'right' | 'center'
  fixed?: 'left' | 'right'
  /** The cell's text; nothing draws the mark of a missing value. */
  text?: (row: Row, index: number) => string | number | null | undefined
  /** Lets the text run over several lines instead of cutting it. */
  wrap?: boolean
  /** How many columns the cell takes, itself included. */
  span?: (row: Row, index: number) => number
}

const FLEXIBLE_WIDTH = 120

export const widthOf = (column: TableColumn<never>) =>
  column.width ?? column.minWidth ?? FLEXIBLE_WIDTH

/** Where fixed columns stick: the distance from their edge, by column key. */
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

/** The columns that have a cell of their own in this row, each with the columns it covers. */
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
