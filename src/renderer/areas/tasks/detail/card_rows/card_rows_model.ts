/** The model for the rows of a task: filters, sort order, ticks, open row and row actions. */
import { computed, reactive, shallowReactive } from 'vue'
import type { ScreenDeps } from '../../../../base/model_kit/screen_deps'
import type { FilterField } from '../../../../kit/table/filter_fields'
import type { RowAction } from '../../../../kit/table/row_action'
import type { RowKey } from '../../../../kit/table/table_ticks'
import { choiceIssue } from '../../action/bodies/card_row_body'
import {
  CARD_ROW_ACTION,
  CARD_ROW_STATUS,
  cardRowsTable,
  filterCardRows,
  OFFLINE_ROWS,
  rowColumns,
  rowIdentity,
  rowLabel,
  rowLabels,
  rowShops,
} from '../../shared/card_rows'
import type { CardAction, CardRow } from '../../shared/card_rows'
import type { Task } from '../../shared/task'
import { CARD_ACTIONS, commonActions, progressText, READ_ONLY, ROW_BUTTONS } from './row_texts'

const NO_FILTERS = { query: '', status: '', shop: '' }
const BY_LABEL = 'row_key'

const STATUSES = [
  { value: '', label: '全部状态' },
  ...Object.entries(CARD_ROW_STATUS).map(([value, label]) => ({ value, label })),
]
const SORTS = [
  { value: BY_LABEL, label: '按行号' },
  { value: 'status', label: '按状态' },
  { value: 'result', label: '按结果' },
]
const DIRECTIONS = [
  { value: 'asc', label: '升序' },
  { value: 'desc', label: '降序' },
]
const shopOption = (value: string) => ({
  value,
  label: value === OFFLINE_ROWS ? '线下代发与其他' : value,
})

/** The key of a row in the table. Unlike its identity, it stays the same when the row is handled. */
export const tableKeyOf = ({ rowKey, stage }: CardRow) => JSON.stringify([rowKey, stage])

/** The sort order of the rows. It is kept when another task is opened. */
export const createRowOrder = () => shallowReactive({ sort: BY_LABEL, direction: 'asc' })
export type RowOrder = ReturnType<typeof createRowOrder>

export interface CardRowsDeps extends Pick<ScreenDeps, 'toast' | 'saveCsv'> {
  readonly order: RowOrder
  readonly task: () => Task
  readonly readOnly: () => boolean
  /** Opens the dialog for this action on these rows. */
  readonly act: (action: CardAction, rows: readonly CardRow[]) => void
}

export function createCardRows({ task, order, readOnly, act, toast, saveCsv }: CardRowsDeps) {
  const state = shallowReactive({
    filters: NO_FILTERS,
    /**
     * The identities of the ticked rows. A row gets a new identity when it is handled, and so loses
     * its tick.
     */
    ticked: new Set() as ReadonlySet<RowKey>,
    /** The row that is open in the drawer. */
    opened: null as CardRow | null,
  })

  const rows = computed(() => task().rows)
  const columns = computed(() => rowColumns(rows.value))
  const labels = computed(() => rowLabels(rows.value))
  const shops = computed(() => rowShops(rows.value))
  const sorts = computed(() => [
    ...SORTS,
    ...columns.value.map((name) => ({ value: name, label: `按${name}` })),
  ])
  /** Falls back to the label if this task lacks the column by which the last task was sorted. */
  const sort = computed(() =>
    sorts.value.some(({ value }) => value === order.sort) ? order.sort : BY_LABEL,
  )
  const shown = computed(() =>
    filterCardRows(rows.value, state.filters, sort.value, order.direction),
  )
  const clearFilters = () => void (state.filters = NO_FILTERS)

  const picked = computed(() =>
    rows.value.filter((row) => row.actions.length > 0 && state.ticked.has(rowIdentity(row))),
  )
  const hidden = computed(() => {
    const visible = new Set(shown.value)
    return picked.value.filter((row) => !visible.has(row)).length
  })

  /**
   * The open row in its current version. Handling a row changes its identity, so it is then found
   * by its table key.
   */
  const opened = computed(() => {
    const { opened: row } = state
    if (row === null) return null
    const identity = rowIdentity(row)
    return (
      rows.value.find((each) => rowIdentity(each) === identity) ??
      rows.value.find((each) => tableKeyOf(each) === tableKeyOf(row)) ??
      null
    )
  })

  const fields = computed((): readonly FilterField[] => [
    {
      key: 'query',
      label: '搜索卡内行',
      kind: 'search',
      hint: '搜索客户、商品、行号或结果',
    },
    { key: 'status', label: '按行状态筛选', kind: 'select', options: STATUSES },
    ...(shops.value.length > 1 || state.filters.shop !== ''
      ? [
          {
            key: 'shop',
            label: '按店铺筛选',
            kind: 'select' as const,
            options: [{ value: '', label: '全部店铺' }, ...shops.value.map(shopOption)],
          },
        ]
      : []),
    { key: 'sort', label: '卡片行排序依据', kind: 'select', options: sorts.value },
    { key: 'direction', label: '卡片行排序顺序', kind: 'select', options: DIRECTIONS },
  ])

  const batch = computed((): readonly RowAction[] => {
    const offered =
      picked.value.length > 0
        ? commonActions(picked.value)
        : CARD_ACTIONS.filter((action) =>
            rows.value.some(({ actions }) => actions.includes(action)),
          )
    return offered.map((action) => ({
      key: action,
      label: CARD_ROW_ACTION[action],
      disabledReason: choiceIssue(picked.value, action),
      run: () => act(action, picked.value),
    }))
  })

  return reactive({
    /** The values of the filter bar, including the sort order. */
    filters: computed({
      get: () => ({ ...state.filters, sort: sort.value, direction: order.direction }),
      set({ sort: by, direction, ...filters }) {
        Object.assign(order, { sort: by, direction })
        state.filters = filters
      },
    }),
    rows,
    columns,
    shown,
    picked,
    opened,
    fields,
    batch,
    /** Number of ticked rows that the filters hide. */
    hidden,
    /** The keys of the ticked rows in the table. */
    ticked: computed(() => new Set<RowKey>(picked.value.map(tableKeyOf))),
    progress: computed(() => progressText(task(), rows.value)),
    canTick: computed(() => !readOnly() && rows.value.some(({ actions }) => actions.length > 0)),
    /** The highest number of actions that a row has, for the width of their column. */
    mostActions: computed(() =>
      rows.value.reduce((most, { actions }) => Math.max(most, actions.length), 0),
    ),
    /** The label of a row. An unnamed row keeps its number when the list is filtered. */
    labelOf: (row: CardRow) =>
      labels.value.get(rowIdentity(row)) ??
      // The table can still show the former version of a row.
      rowLabel(
        row,
        rows.value.findIndex((each) => tableKeyOf(each) === tableKeyOf(row)),
      ),
    tick(keys: ReadonlySet<RowKey>) {
      state.ticked = new Set(rows.value.filter((row) => keys.has(tableKeyOf(row))).map(rowIdentity))
    },
    open: (row: CardRow | null) => void (state.opened = row),
    clearFilters,
    actionsOf: (row: CardRow): readonly RowAction[] =>
      commonActions([row]).map((action) => ({
        key: action,
        label: ROW_BUTTONS[action],
        disabledReason: readOnly() ? READ_ONLY[action] : null,
        run: () => act(action, [row]),
      })),
    exportShown() {
      if (shown.value.length === 0) return toast.info('当前筛选下没有可导出的行')
      void saveCsv(`${task().title}_明细.csv`, cardRowsTable(shown.value, columns.value), {
        done: `已导出当前筛选的 ${shown.value.length} 行`,
      })
    },
  })
}
export type CardRows = ReturnType<typeof createCardRows>
