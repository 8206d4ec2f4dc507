import { kept, num, obj } from '../../../../core/tools/readers'
import { text } from '../../../../core/tools/shapes'
import { createLoad } from '../../../base/models/load'
import { readAnswer } from '../../../base/models/loaded'
import { loadErrorText } from '../shared/task_pages'
import type { TodoApi } from '../shared/todo_api'
import type { Lists } from './lists_load'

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
  const [title, url] = [text(item?.title).trim(), text(item?.detail_url).trim()]
  return id !== null && title !== '' && LINK.test(url) ? { id, title, url } : null
}

/** Reminders of one kind each, whose objects stand on the analysis site. */
export const createReminders = (
  todos: Pick<TodoApi, 'list'>,
  { wishes, lists }: Pick<Lists, 'wishes' | 'lists'>,
) =>
  createLoad({
    scope: () => lists.scope(),
    async ask() {
      const scope = wishes.scope === 'company' ? 'all' : 'mine'
      const answer = await todos.list({ scope, limit: MOST })
      return readAnswer(
        answer,
        (data): readonly ListReminder[] => kept(obj(data)?.items, reminderOf),
        loadErrorText,
      )
    },
  })
