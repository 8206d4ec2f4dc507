import { computed, watch } from 'vue'
import { createLoad } from '../../../base/model_kit/load'
import type { LoadContext } from '../../../base/model_kit/load'
import { failed, loaded } from '../../../base/model_kit/load_result'
import type { LoadResult } from '../../../base/model_kit/load_result'
import { mapLimit } from '../../../base/model_kit/map_limit'
import { employeeFeedbackOf, recheckFailureText, recheckNodesOf } from '../evidence/recheck'
import type { RecheckNode } from '../evidence/recheck'
import { taskOf } from '../shared/task'
import type { Task } from '../shared/task'
import type { TodoApi } from '../shared/todo_api'
import { MAX_RECHECKED } from './ended'

const CONCURRENT_REQUESTS = 4

type ById<T> = ReadonlyMap<number, T>
type Requests = Pick<TodoApi, 'recheck' | 'get'>

/** Loads the recheck results task by task, and stops at the first failure. */
async function readRechecks(
  todos: Requests,
  tasks: readonly Task[],
  { isCurrent }: Pick<LoadContext, 'isCurrent'>,
): Promise<LoadResult<ById<readonly RecheckNode[]>>> {
  const nodes = new Map<number, readonly RecheckNode[]>()
  for (const { id } of tasks) {
    const response = await todos.recheck(id)
    if (!response.ok) return failed(recheckFailureText(response), response.status)
    if (!isCurrent()) break
    nodes.set(id, recheckNodesOf(response.data))
  }
  return loaded(nodes)
}

/** Loads the last feedback on each task, or else the reason why the task was dropped. */
async function readFeedback(
  todos: Requests,
  tasks: readonly Task[],
): Promise<LoadResult<ById<string>>> {
  const results = await mapLimit(tasks, CONCURRENT_REQUESTS, async (task) => ({
    task,
    response: await todos.get(task.id),
  }))
  const got = results.filter(({ response }) => response.ok)
  if (got.length === 0 && tasks.length > 0) return failed('员工反馈暂时没有取到')
  const texts = got.map(({ task, response: { data } }): [number, string] => {
    const { trail = [], reason = '' } = taskOf(data) ?? {}
    return [task.id, employeeFeedbackOf(trail, task.status === 'dropped' ? reason : '')]
  })
  return loaded(new Map(texts), got.length < tasks.length ? '部分员工反馈暂时没有取到' : '')
}

/**
 * Loads recheck results and feedback for the latest ended tasks. When the list reloads, they are
 * loaded again only if these tasks have changed or the last load was incomplete.
 */
export function createRechecks(
  todos: Requests,
  tasks: () => readonly Task[] | null,
  scope: () => string,
) {
  const latest = computed(() => tasks()?.slice(0, MAX_RECHECKED) ?? [])
  const rechecks = createLoad({
    scope,
    ask: (_, reading: LoadContext) => readRechecks(todos, latest.value, reading),
  })
  const feedback = createLoad({ scope, ask: () => readFeedback(todos, latest.value) })
  let loadedKey: string | null = null

  watch(
    tasks,
    (now) => {
      if (now === null) return
      const key = latest.value.map(({ id, doneAt }) => `${id}:${doneAt}`).join('|')
      const isSame = key === loadedKey
      loadedKey = key
      for (const load of [rechecks, feedback]) if (!isSame || load.state.text) void load.load()
    },
    { flush: 'sync' },
  )

  return Object.freeze({
    latest: () => latest.value,
    nodes: rechecks.state,
    feedback: feedback.state,
  })
}
