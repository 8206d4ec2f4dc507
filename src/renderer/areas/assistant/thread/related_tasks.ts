/** The tasks that came from one answer. */
import { idOf, itemsOf, kept } from '../../../../core/tools/readers'
import { shape, text } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'
import { createLoad } from '../../../base/models/load'
import { loaded, readAnswer } from '../../../base/models/loaded'
import { withUnreadable } from '../../../base/requests/status_text'
import type { TodoApi } from '../../tasks/shared/todo_api'
import { serviceFailure } from '../records/ai_v2_api'

const relatedTaskOf = shape({ id: idOf }, { title: text })
export type RelatedTask = Accepted<typeof relatedTaskOf>

const words = withUnreadable(serviceFailure, '相关任务数据格式不完整，请稍后重试')
const tasksOf = (answer: unknown) => {
  const items = itemsOf(answer)
  return items && kept(items, relatedTaskOf)
}

/** `messageId` names the answer; without one there are none, and nobody is asked. */
export const createRelatedTasks = (todos: Pick<TodoApi, 'list'>, messageId: () => number | null) =>
  createLoad<readonly RelatedTask[], number | null>({
    scope: messageId,
    ask: async (id) =>
      id === null
        ? loaded([])
        : readAnswer(await todos.list({ related_to: id, scope: 'all', limit: 50 }), tasksOf, words),
  })
