import { createLoad } from '../../../base/model_kit/load'
import { loaded, readResponse } from '../../../base/model_kit/load_result'
import type { LoadResult } from '../../../base/model_kit/load_result'
import { mapLimit } from '../../../base/model_kit/map_limit'
import { textByStatus } from '../../../base/requests/status_text'
import type { TodoApi } from '../../tasks/shared/todo_api'
import type { Msg } from '../records/message'
import { nudgedTaskOf, taskIdOf } from './nudged_task'
import type { NudgedTask } from './nudged_task'

/** What is known of a task, and as of which reminder. */
interface Entry extends LoadResult<NudgedTask> {
  readonly asOf: string
}
export type CachedTasks = ReadonlyMap<number, Entry>

const AT_ONCE = 6
/** Rows fill in so many at a time. */
const STEP = 24

/** Asking again changes nothing by itself. */
const isSettled = ({ data, status }: Entry) => data !== null || status === 403 || status === 404

const taskFailureText = textByStatus(
  {
    0: '网络未连接，任务记录未取到',
    403: '没有权限查看这项任务',
    404: '任务已不存在，或无权查看',
    unreadable: '任务记录返回不完整',
  },
  '任务记录未取到',
  true,
)

export interface TaskCacheDeps {
  readonly todos: Pick<TodoApi, 'get'>
  /** Newest first. */
  readonly reminders: () => readonly Msg[]
}

/**
 * The tasks behind the reminders, a few requests at a time. A task is read once, and again when a
 * newer reminder tells of it, when it couldn't be read, or when somebody asks for news.
 */
export function createTaskCache({ todos, reminders }: TaskCacheDeps) {
  let round = 0

  /** The tasks of all reminders, each with the newest word of it. */
  function wanted() {
    const newest = new Map<number, string>()
    for (const message of reminders()) {
      const id = taskIdOf(message)
      if (id !== null && !newest.has(id)) newest.set(id, `${round}:${message.id}`)
    }
    return newest
  }

  const book = createLoad<CachedTasks>({
    async ask(_, { held, isCurrent, show }) {
      const known = new Map(held as CachedTasks | null)
      const due = [...wanted()].filter(([id, asOf]) => {
        const entry = known.get(id)
        return !entry || !isSettled(entry) || entry.asOf !== asOf
      })
      let read = 0
      await mapLimit(due, AT_ONCE, async ([id, asOf]) => {
        if (!isCurrent()) return
        const answer = { ...readResponse(await todos.get(id), nudgedTaskOf, taskFailureText), asOf }
        // What is known outlasts a service that is away.
        if (isSettled(answer) || !known.get(id)?.data) known.set(id, answer)
        read += 1
        if (read % STEP === 0 && read < due.length) show(new Map(known))
      })
      return loaded(known)
    },
  })

  return Object.freeze({
    state: book.state,
    /** Reads what isn't known yet. */
    follow: book.more,
    /** Reads everything again; what is known stays until then. */
    reread() {
      round += 1
      return book.more()
    },
    /** Something was done with a task. */
    rereadOne(id: number) {
      book.change((known) => {
        const entry = known.get(id)
        return entry ? new Map(known).set(id, { ...entry, asOf: '' }) : known
      })
      return book.more()
    },
  })
}
