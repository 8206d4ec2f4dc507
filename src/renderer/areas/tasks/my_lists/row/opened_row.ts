/** Model of the row that is open in the drawer. */
import { computed, reactive, watch } from 'vue'
import { useReloads } from '../../../../base/model_kit/reloads'
import { isCustomerReportRow } from '../../customer_report/customer_report'
import type { TodoWorkbenchApi } from '../../shared/workbench_api'
import { themeColumnNames, themePendingTasks } from '../theme_lists/theme_row'
import type { ThemeRole } from '../theme_lists/theme_row'
import { cellText } from '../theme_lists/theme_texts'
import { createRowLoad } from './row_load'
import type { RowLoadDeps, RowTarget } from './row_load'
import { createUsefulness } from './row_usefulness'
import { createRowWork } from './row_work'
import type { RowWorkDeps } from './row_work'

export interface OpenedRowDeps extends RowWorkDeps {
  readonly themes: RowWorkDeps['themes'] & RowLoadDeps['themes']
  readonly workbench: Pick<TodoWorkbenchApi, 'feedback'>
  readonly role: () => ThemeRole
}

/**
 * Combines the loads of the row with the work that can be done on it. The result is wrapped in
 * `reactive`, which unwraps the computed values, so readers use `pending` or `canDecide` without
 * `.value`. If this is called within an effect scope, the watcher below ends together with that
 * scope, even if the row never loaded.
 */
export function createOpenedRow(target: RowTarget, deps: OpenedRowDeps) {
  const { row, rechecks, reportOpened } = createRowLoad(target, deps)
  useReloads([row, rechecks], { newerData: true })
  // Reports the row as opened once it has loaded for the first time, unless the list is read-only.
  const stop = watch(
    () => row.state.data,
    (data) => {
      // Without `immediate`, the callback can't run before `watch` has returned, so `stop` is
      // already set when it is used here.
      if (data === null) return
      if (!deps.readOnly()) reportOpened()
      // Stops in the read-only case as well: a row first loaded as read-only isn't reported after
      // a later reload.
      stop()
    },
  )

  const columns = computed(() => {
    const { data } = row.state
    if (data === null) return []
    return themeColumnNames([data], deps.role()).map((name) => ({
      name,
      text: cellText(data.columns[name]),
    }))
  })

  /** The task whose customer report is shown; null if the row has no customer report. */
  const reported = computed(() => {
    const { data } = row.state
    // Only the first task with a to-do id is considered. If that task has no row key, the result
    // is null, whatever the tasks after it contain.
    const task = data?.tasks.find(({ todoId }) => todoId !== null)
    if (!data || !task?.todoId || !task.rowKey) return null
    const { columns: cells, tasks } = data
    // The report depends on the theme of the list as well as on the row, so the row's cells and
    // tasks are passed together with the theme key.
    const hasOne = isCustomerReportRow({ themeKey: target.list.themeKey, columns: cells, tasks })
    return hasOne ? { todo: task.todoId, rowKey: task.rowKey } : null
  })

  return reactive({
    target,
    row,
    rechecks,
    columns,
    reported,
    pending: computed(() => (row.state.data ? themePendingTasks([row.state.data]) : [])),
    linkedTask: computed(() => row.state.data?.tasks.find((task) => task.todoId)?.todoId ?? null),
    canDecide: computed(
      () =>
        deps.role() !== 'ops' &&
        !deps.readOnly() &&
        row.state.data?.requiresConfirmation === true &&
        target.list.themeKey === 'goods_handling',
    ),
    work: createRowWork(target.list, target.scope, deps),
    usefulness: createUsefulness(deps),
  })
}
export type OpenedRow = ReturnType<typeof createOpenedRow>
