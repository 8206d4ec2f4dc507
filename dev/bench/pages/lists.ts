/** Two lists to compare: the shared table with many rows, and plain markup with few. */
import { createApp, h } from 'vue'
import data_table from '../../../src/renderer/kit/table/data_table.vue'
import '../../../src/renderer/kit/theme.css'

interface Row {
  id: number
  shop: string
  title: string
  amount: string
}

/**
 * Every value derives from the position, so equal counts give equal rows. Position 40 becomes id
 * 41, with shop 3 and an amount of 40 × 37 = 1480.
 */
const rowsOf = (count: number): Row[] =>
  Array.from({ length: count }, (_, at) => ({
    id: at + 1,
    shop: `店铺 ${at % 37}`,
    title: `第 ${at + 1} 条待办，要看一下库存和推广`,
    amount: `￥${(at * 37) % 9000}.00`,
  }))

const COLUMNS = [
  { key: 'id', title: '编号', width: 80, text: (row: Row) => row.id },
  { key: 'shop', title: '店铺', width: 140, text: (row: Row) => row.shop },
  { key: 'title', title: '事项', text: (row: Row) => row.title },
  { key: 'amount', title: '金额', width: 120, text: (row: Row) => row.amount },
]

/**
 * The outer call fixes the rows; the function it returns is what Vue runs as a component to render
 * them.
 */
const plain = (rows: readonly Row[]) => () => {
  const head = COLUMNS.map(({ title }) => h('th', title))
  const cellsOf = (row: Row) => COLUMNS.map(({ text }) => h('td', text(row)))
  const lines = rows.map((row) => h('tr', { key: row.id }, cellsOf(row)))
  return h('table', [h('thead', h('tr', head)), h('tbody', lines)])
}

const long = (rows: readonly Row[]) => () =>
  h(data_table<Row>, {
    rows,
    columns: COLUMNS,
    rowKey: (row: Row) => row.id,
    label: '长清单',
    load: null,
    height: 600,
  })

/**
 * Frame callbacks run before the browser paints, so the timeout inside puts off the rest until
 * about after that paint.
 */
const nextFrame = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))

const LISTS = { plain, long }

/** Renders a list; returns the time until it was painted, and its number of elements. */
async function show(kind: keyof typeof LISTS, count: number) {
  const place = document.createElement('div')
  document.body.append(place)
  const rows = rowsOf(count)
  // Building the rows stays outside the measured time.
  await nextFrame()
  const started = performance.now()
  const app = createApp(LISTS[kind](rows))
  app.mount(place)
  // Rows may appear later than the mount. A plain list of fewer than 10 would wait here forever.
  while (place.querySelectorAll('tbody tr').length < 10) await nextFrame()
  await nextFrame()
  const time = performance.now() - started
  const elements = place.querySelectorAll('*').length
  app.unmount()
  place.remove()
  return { time, elements }
}

// A module's names aren't global, so `page.evaluate` can call this only through `window`.
Object.assign(window, { show })
