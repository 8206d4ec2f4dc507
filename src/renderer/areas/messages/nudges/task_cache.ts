import { createLoad } from '../../../base/model_kit/load'
import { loaded, readResponse } from '../../../base/model_kit/load_result'
import type { LoadResult } from '../../../base/model_kit/load_result'
import { mapLimit } from '../../../base/model_kit/map_limit'
import { textByStatus } from '../../../base/requests/status_text'
import type { TodoApi } from '../../tasks/shared/todo_api'
import type { Msg } from '../records/message'
import { nudgedTaskOf, taskIdOf } from './nudged_task'
import type { NudgedTask } from './nudged_task'

/**
 * A loaded task, or why it failed to load. `asOf` combines the number of refreshes and the id of
 * the task's newest reminder; when it changes, the task is reloaded.
 */
interface Entry extends LoadResult<NudgedTask> {
  readonly asOf: string
}
export type CachedTasks = ReadonlyMap<number, Entry>

const MAX_PARALLEL = 6
/** The rows are updated each time this many tasks have loaded. */
const STEP = 24

/** Whether a retry is pointless: the task has loaded, is forbidden or doesn't exist. */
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
 * Caches the tasks behind the reminders. A task is reloaded after a newer reminder about it, a
 * nudge, a temporary failure or a refresh.
 */
export function createTaskCache({ todos, reminders }: TaskCacheDeps) {
  let round = 0

  /** Maps the id of each task to its current `asOf`. */
  function newestAsOf() {
    const newest = new Map<number, string>()
    for (const message of reminders()) {
      const id = taskIdOf(message)
      if (id !== null && !newest.has(id)) newest.set(id, `${round}:${message.id}`)
    }
    return newest
  }

  const cache = createLoad<CachedTasks>({
    async ask(_, { previous, isCurrent, show }) {
      const known = new Map(previous as CachedTasks | null)
      const due = [...newestAsOf()].filter(([id, asOf]) => {
        const entry = known.get(id)
        return !entry || !isSettled(entry) || entry.asOf !== asOf
      })
      let read = 0
      await mapLimit(due, MAX_PARALLEL, async ([id, asOf]) => {
        if (!isCurrent()) return
        const entry = { ...readResponse(await todos.get(id), nudgedTaskOf, taskFailureText), asOf }
        // A temporary failure doesn't replace a cached task.
        if (isSettled(entry) || !known.get(id)?.data) known.set(id, entry)
        read += 1
        if (read % STEP === 0 && read < due.length) show(new Map(known))
      })
      return loaded(known)
    },
  })

  return Object.freeze({
    state: cache.state,
    /** Loads the tasks that are missing or outdated. */
    follow: cache.more,
    /** Reloads all tasks. The cached ones are shown meanwhile. */
    reload() {
      round += 1
      return cache.more()
    },
    /** Reloads one task, for example after a nudge. */
    reloadOne(id: number) {
      cache.change((known) => {
        const entry = known.get(id)
        return entry ? new Map(known).set(id, { ...entry, asOf: '' }) : known
      })
      return cache.more()
    },
  })
}
