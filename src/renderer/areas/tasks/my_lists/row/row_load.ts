/** Loads one row, and the recheck results (回查) of its tasks. */
import { obj } from '../../../../../core/tools/readers'
import type { ApiResult } from '../../../../../shared/records'
import { createLoad } from '../../../../base/model_kit/load'
import { failed, loaded, readResponse } from '../../../../base/model_kit/load_result'
import type { LoadResult } from '../../../../base/model_kit/load_result'
import { isShopKey, recheckItemsForRow } from '../../evidence/recheck_items'
import type { RecheckItem } from '../../evidence/recheck_items'
import { loadErrorText } from '../../shared/task_pages'
import type { TodoApi } from '../../shared/todo_api'
import type { ThemeApi, ThemeView } from '../theme_lists/theme_api'
import type { ThemeList } from '../theme_lists/theme_list'
import { themeRowOf } from '../theme_lists/theme_row'
import type { ThemeRow } from '../theme_lists/theme_row'

/** How many tasks of a row load their recheck results and are reported as opened. */
export const RECHECK_LIMIT = 5

export interface RowTarget {
  readonly list: ThemeList
  readonly row: number
  readonly scope: ThemeView['scope']
}

/** Maps the ids of the to-do tasks linked to a row to the keys that the row has in each of them. */
function linkedTasks({ tasks }: Pick<ThemeRow, 'tasks'>): Map<number, string[]> {
  const keys = new Map<number, string[]>()
  for (const { todoId, rowKey } of tasks)
    if (todoId !== null) keys.set(todoId, [...(keys.get(todoId) ?? []), ...(rowKey && [rowKey])])
  return keys
}

export interface Rechecks {
  readonly items: readonly RecheckItem[]
  readonly isCut: boolean
}

function failureText(failures: readonly number[]): string {
  if (failures.includes(403)) return '没有权限查看'
  return failures.every((status) => status === 404) ? '回查接口未开通' : '数据服务暂时不可用'
}

export interface RowLoadDeps {
  readonly themes: Pick<ThemeApi, 'row'>
  readonly todos: Pick<TodoApi, 'recheck' | 'rowOpened'>
}

export function createRowLoad({ list, row: id, scope }: RowTarget, { themes, todos }: RowLoadDeps) {
  const row = createLoad({
    ask: async () => readResponse(await themes.row(list.id, id, scope), themeRowOf, loadErrorText),
  })

  /** The recheck results of this row; null for a failed or malformed response. */
  function itemsOf({ ok, data }: ApiResult, todo: number, keys: readonly string[]) {
    const response = ok ? obj(data) : null
    if (response?.todo_id !== todo || !Array.isArray(response.nodes)) return null
    return recheckItemsForRow(response.nodes, keys)
  }

  const rechecks = createLoad({
    scope: () => row.state.data?.tasks.map(({ todoId }) => todoId),
    async ask(): Promise<LoadResult<Rechecks>> {
      const { data } = row.state
      const linked = data ? [...linkedTasks(data)] : []
      const isShop = isShopKey(data?.businessKey ?? '')
      const requested = linked.slice(0, RECHECK_LIMIT)
      const results = await Promise.all(
        requested.map(async ([todo, ownKeys]) => {
          const response = await todos.recheck(todo)
          const keys = isShop && data ? [data.businessKey] : ownKeys
          return { items: itemsOf(response, todo, keys), status: response.ok ? 0 : response.status }
        }),
      )
      const items = results.flatMap((result) => result.items ?? [])
      const failures = results.filter((result) => result.items === null)
      const why = failures.length > 0 ? failureText(failures.map(({ status }) => status)) : ''
      if (why && items.length === 0) return failed(why)
      return loaded(
        { items, isCut: linked.length > RECHECK_LIMIT },
        why && `还有部分任务的回查没取到：${why}`,
      )
    },
  })

  /** Reports the row as opened in its linked tasks. Rows about a whole shop aren't reported. */
  function reportOpened() {
    const { data } = row.state
    if (!data || isShopKey(data.businessKey)) return
    const seen = [...linkedTasks(data)].filter(([, keys]) => keys.length > 0)
    for (const [todo, [key = '']] of seen.slice(0, RECHECK_LIMIT)) void todos.rowOpened(todo, key)
  }

  return Object.freeze({ row, rechecks, reportOpened })
}
