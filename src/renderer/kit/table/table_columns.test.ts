import { expect, test } from 'vitest'
import { cellsOf, fitColumns, stickyOffsets, tableWidth, type TableColumn } from './table_columns'

const column = (key: string, more: Partial<TableColumn<object>> = {}) => ({
  key,
  title: key,
  width: 100,
  ...more,
})

test('fixed columns stick side by side at both edges of the table', () => {
  const columns = [
    column('a', { fixed: 'left' }),
    column('b', { fixed: 'left' }),
    column('c'),
    column('d', { fixed: 'right', width: 60 }),
    column('e', { fixed: 'right', width: 80 }),
  ]
  expect([...stickyOffsets(columns, 40)]).toEqual([
    ['a', { side: 'left', px: 40 }],
    ['b', { side: 'left', px: 140 }],
    ['e', { side: 'right', px: 0 }],
    ['d', { side: 'right', px: 80 }],
  ])
})

test('columns shrink in a narrow table, including those without a width', () => {
  const title = { key: 'title', title: 'title', minWidth: 200, narrow: 130 }
  const columns = [title, column('a', { narrow: 60 }), column('b')]
  expect([400, 399].map((width) => tableWidth(fitColumns(columns, width)))).toEqual([290, 290])
})

test('a cell that spans several columns replaces the next cells in its own row only', () => {
  const columns = [column('a'), column('b', { span: (_, index) => (index === 0 ? 3 : 1) })]
  columns.push(column('c'), column('d'), column('e'))
  const keys = (index: number) => cellsOf(columns, {}, index).map((cell) => cell.column.key)
  expect(keys(0)).toEqual(['a', 'b', 'e'])
  expect(keys(1)).toEqual(['a', 'b', 'c', 'd', 'e'])
})
