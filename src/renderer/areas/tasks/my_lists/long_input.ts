/*
 * The lists and rows are made while `work` runs. The function it resolves to does the loading,
 * grouping and keyword search, and returns two row counts.
 */
import { groupedTable, groupedTaskEntries } from './table_entries'
import { openMyLists, rawList, rawRow } from './testing'

const LISTS = 20

/** For the benchmark: loads `size` rows from twenty lists, then sorts, groups and searches them. */
export const longInput = {
  what: 'rows of lists',
  work(size: number) {
    const model = openMyLists()
    // `size` should be a multiple of 20: 4000 gives 200 rows per list, but 50 gives 2.5, which
    // `Array.from` cuts to 2 rows.
    const own = size / LISTS
    model.service.lists = Array.from({ length: LISTS }, (_, at) =>
      rawList(at + 1, { row_count: own }),
    )
    model.service.lists.forEach((_, list) => {
      model.service.rows[list + 1] = Array.from({ length: own }, (__, at) =>
        rawRow(list * own + at + 1, {
          tier: ['week', 'must', 'info'][at % 3],
          group_key: `customer:${at % 40}`,
        }),
      )
    })
    return Promise.resolve(async () => {
      await model.load()
      const { rowChoice } = model
      const grouped = groupedTaskEntries(rowChoice.filtered)
      const table = groupedTable(grouped, grouped)
      rowChoice.filters.keyword = '客户 1'
      return [table.length, rowChoice.filtered.length]
    })
  },
}
