export interface TableColumn<Row> {
  /** Also the name of the slot that draws the cells, where `text` isn't enough. */
  key: string
  title: string
  /** In pixels. Columns without a width share what is left; fixed columns need one. */
  width?: number
  /** As narrow as its usual texts allow, for when there is too little room; also without a width. */
  narrow?: number
  /** What a column without a width takes at least; 120 when not given. */
  minWidth?: number
  align?: 'right' | 'center'
  /**
   * Stays in sight while the others scroll sideways: at the left what a row is about, at the right
   * its buttons, which leave a narrow table its room.
   */
  fixed?: 'left' | 'right' | undefined
  /** The cell's text; without one the cell shows the mark of a missing value. */
  text?: (row: Row, index: number) => string | number | null | undefined
  /** Its text says what the row is, and stands out. */
  what?: boolean
  /** Lets the text run over several lines instead of cutting it. */
  wrap?: boolean
  /** How many columns the cell takes, itself included. */
  span?: (row: Row, index: number) => number
}

const FLEXIBLE_WIDTH = 120
/** What something is called has so much room before other columns keep theirs. */
const TITLE_WIDTH = 260

const widthOf = (column: TableColumn<never>) => column.width ?? column.minWidth ?? FLEXIBLE_WIDTH

/**
 * The columns as they fit. In too little room those with a width give way, each by the same share of
 * what it can.
 */
export function fitColumns<Row>(
  columns: readonly TableColumn<Row>[],
  room: number,
): readonly TableColumn<Row>[] {
  let lacking = -room
  let spare = 0
  for (const { width, narrow = width ?? 0, minWidth = 0 } of columns) {
    lacking += width ?? Math.max(minWidth, TITLE_WIDTH)
    if (width !== undefined) spare += width - narrow
  }
  if (room === 0 || lacking <= 0) return columns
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
