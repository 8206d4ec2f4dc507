/** Loads complete lists of tasks. Also has the error messages for requests about tasks. */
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

/** Message for a failed load. It depends on the status alone, not on the service's message. */
export const loadErrorText = textByStatus(FAILURES, '数据暂时取不到，请稍后重试')

/**
 * Message for a failed write. For a status that `FAILURES` lacks, it is the service's own message,
 * or else `fallback`.
 */
export const writeErrorText = (fallback: string) => textByStatus(FAILURES, fallback, true)

/** Request parameters for the company and shop that are chosen in the top bar. */
export const taskViewParams = ({ company, shop }: Pick<ScreenView, 'company' | 'shop'>) => ({
  ...(company && { company }),
  ...(shop && { shop_code: shop }),
})

/**
 * Loads all pages of a list. A task that ends between two requests changes the total, so an
 * incomplete list is loaded once more before it counts as a failure.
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
  const isComplete = ({ data }: LoadResult<TaskPage>) =>
    data === null || data.items.length === data.total

  const first = await readAll()
  const all = isComplete(first) || reading?.isCurrent() === false ? first : await readAll()
  return isComplete(all) ? all : failed('任务尚未取全，请刷新重试')
}
