/*
 * Asks the server for the shops of one task and turns the answer into choices for a select field,
 * or into a failure with a text and status.
 */
import { validEntries, obj, str } from '../../../../core/tools/readers'
import { createLoad } from '../../../base/model_kit/load'
import { failed, loaded } from '../../../base/model_kit/load_result'
import { NAMELESS_SHOP } from '../../../base/top_bar_state/shops'
import type { Choice } from '../shared/choices'
import { loadErrorText } from '../shared/task_pages'
import type { TodoApi } from '../shared/todo_api'

function shopOf(raw: unknown): Choice | null {
  const value = str(obj(raw)?.shop_code)
  const label = str(obj(raw)?.shop_name)
  // A null code or name rejects the entry, whereas an empty name is kept and shown as
  // `NAMELESS_SHOP`, so that the shop can still be selected.
  return value === null || label === null ? null : { value, label: label || NAMELESS_SHOP }
}

/** Loads the shops to which a product can be assigned: those of the company that has the task. */
export const createRowShops = (todos: Pick<TodoApi, 'rowShops'>, task: number) =>
  createLoad<readonly Choice[]>({
    // Runs on each load; creating the model alone sends no request.
    async ask() {
      const response = await todos.rowShops(task)
      return response.ok
        ? loaded(validEntries(obj(response.data)?.items, shopOf))
        : failed(loadErrorText(response), response.status)
    },
  })

export type RowShops = ReturnType<typeof createRowShops>
