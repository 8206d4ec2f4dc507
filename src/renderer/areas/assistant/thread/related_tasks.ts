/** Loads the tasks that are related to an answer. */
import { itemsOf, validEntries } from '../../../../core/tools/readers'
import { createLoad } from '../../../base/model_kit/load'
import { loaded, readResponse } from '../../../base/model_kit/load_result'
import { withMalformedText } from '../../../base/requests/status_text'
import { taskOf } from '../../tasks/shared/task'
import type { Task } from '../../tasks/shared/task'
import type { TodoApi } from '../../tasks/shared/todo_api'
import { serviceFailure } from '../records/ai_v2_api'

export type RelatedTask = Pick<Task, 'id' | 'title'>

const failureText = withMalformedText(serviceFailure, '相关任务数据格式不完整，请稍后重试')
const tasksOf = (data: unknown): readonly RelatedTask[] | null => {
  const items = itemsOf(data)
  return items && validEntries(items, taskOf)
}

/** `messageId` identifies the answer. If it is null, the list is empty and nothing is requested. */
export const createRelatedTasks = (todos: Pick<TodoApi, 'list'>, messageId: () => number | null) =>
  createLoad<readonly RelatedTask[], number | null>({
    scope: messageId,
    ask: async (id) =>
      id === null
        ? loaded([])
        : readResponse(
            await todos.list({ related_to: id, scope: 'all', limit: 50 }),
            tasksOf,
            failureText,
          ),
  })
