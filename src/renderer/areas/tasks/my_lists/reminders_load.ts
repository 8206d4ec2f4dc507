import { validEntries, obj } from '../../../../core/tools/readers'
import { createLoad } from '../../../base/model_kit/load'
import { readResponse } from '../../../base/model_kit/load_result'
import { taskOf } from '../shared/task'
import type { Task } from '../shared/task'
import { loadErrorText } from '../shared/task_pages'
import type { TodoApi } from '../shared/todo_api'
import type { ThemeView } from './theme_lists/theme_api'

const MAX_REMINDERS = 50
const LINK = /^https?:\/\//i

export interface ListReminder extends Pick<Task, 'id' | 'title'> {
  readonly url: string
}

function reminderOf(raw: unknown): ListReminder | null {
  const task = taskOf(raw)
  const title = task?.title.trim()
  const url = task?.detailUrl
  return task && title && url && LINK.test(url) ? { id: task.id, title, url } : null
}

interface RemindersDeps {
  readonly todos: Pick<TodoApi, 'list'>
  /** Identifies the user, scope, shop and company. When it changes, the reminders reload. */
  readonly scope: () => unknown
  readonly whose: () => ThemeView['scope']
}

/** Loads the reminders (提醒清单): one for each kind of problem, with a link to the analysis site. */
export const createReminders = ({ todos, scope, whose }: RemindersDeps) =>
  createLoad({
    scope,
    async ask() {
      const response = await todos.list({
        scope: whose() === 'company' ? 'all' : 'mine',
        limit: MAX_REMINDERS,
      })
      return readResponse(
        response,
        (data): readonly ListReminder[] => validEntries(obj(data)?.items, reminderOf),
        loadErrorText,
      )
    },
  })
