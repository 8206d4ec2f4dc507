/** Whole lists of tasks, and what to say when they can't be had. */
import type { LoadContext } from '../../../base/model_kit/load'
import { failed } from '../../../base/model_kit/load_result'
import type { LoadResult } from '../../../base/model_kit/load_result'
import { readPages } from '../../../base/model_kit/pages'
import type { ScreenView } from '../../../base/model_kit/screen_deps'
import type { Params } from '../../../base/requests/api'
import { textByStatus, withMalformedText } from '../../../base/requests/status_text'
import type { StatusTexts, FailureText } from '../../../base/requests/status_text'
import { taskPageOf } from './task'
import type { TaskPage } from './task'
import type { TodoApi } from './todo_api'

const PAGE_SIZE = 200

const FAILURES: StatusTexts = {
  0: '数据服务暂时不可用',
  401: '登录已过期，请重新登录',
  403: '没有权限查看',
  404: '接口未开通',
  '5xx': '数据服务暂时不可用',
}

/** Why tasks could not be loaded, by status alone. */
export const loadErrorText = textByStatus(FAILURES, '数据暂时取不到，请稍后重试')

/** Why a write was refused: elsewhere the service's own words say it best. */
export const writeErrorText = (fallback: string) => textByStatus(FAILURES, fallback, true)

/** What the top bar has in view, as the lists of tasks are asked for it. */
export const taskViewParams = ({ company, shop }: Pick<ScreenView, 'company' | 'shop'>) => ({
  ...(company && { company }),
  ...(shop && { shop_code: shop }),
})

/**
 * Reads every page of a list. A task that ends between two pages changes the total, so a list that
 * doesn't add up is read once more before it counts as a failure.
 */
export async function allTaskPages(
  todos: Pick<TodoApi, 'list'>,
  params: Params,
  reading?: LoadContext,
  failureText: FailureText = loadErrorText,
): Promise<LoadResult<TaskPage>> {
  const readAll = () =>
    readPages<TaskPage>({
      reading,
      failureText: withMalformedText(failureText, '任务分页格式不完整，请重试'),
      ask: (cursor) =>
        todos.list({ ...params, limit: PAGE_SIZE, ...(cursor !== null && { cursor }) }),
      read: taskPageOf,
    })
  const isWhole = ({ data }: LoadResult<TaskPage>) =>
    data === null || data.items.length === data.total

  const first = await readAll()
  const all = isWhole(first) || reading?.isCurrent() === false ? first : await readAll()
  return isWhole(all) ? all : failed('任务尚未取全，请刷新重试')
}
