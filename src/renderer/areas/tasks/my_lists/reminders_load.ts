import { kept, num, obj } from '../../../../core/tools/readers'
import { trimmed } from '../../../../core/tools/shapes'
import { createLoad } from '../../../base/models/load'
import { readAnswer } from '../../../base/models/loaded'
import { loadErrorText } from '../shared/task_pages'
import type { TodoApi } from '../shared/todo_api'
import type { ThemeView } from './theme/theme_api'

const MOST = 50
const LINK = /^https?:\/\//i

export interface ListReminder {
  readonly id: number
  readonly title: string
  readonly url: string
}

function reminderOf(raw: unknown): ListReminder | null {
  const item = obj(raw)
  const id = num(item?.id)
  const [title, url] = [trimmed(item?.title), trimmed(item?.detail_url)]
  return id !== null && title !== '' && LINK.test(url) ? { id, title, url } : null
}

interface RemindersDeps {
  readonly todos: Pick<TodoApi, 'list'>
  /** What the lists are asked for with. */
  readonly scope: () => unknown
  readonly whose: () => ThemeView['scope']
}

/** Reminders of one kind each, whose objects stand on the analysis site. */
export const createReminders = ({ todos, scope, whose }: RemindersDeps) =>
  createLoad({
    scope,
    async ask() {
      const answer = await todos.list({
        scope: whose() === 'company' ? 'all' : 'mine',
        limit: MOST,
      })
      return readAnswer(
        answer,
        (data): readonly ListReminder[] => kept(obj(data)?.items, reminderOf),
        loadErrorText,
      )
    },
  })
