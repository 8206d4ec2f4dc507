import { computed, reactive, shallowRef, watch } from 'vue'
import type { ApiResult } from '../../../../shared/records'
import { createRequestRunner } from '../../../base/requests/request_runner'
import { asReason, textByStatus } from '../../../base/requests/status_text'
import { MAYBE_DONE, batchFailures } from '../../../base/requests/write_failure'
import { createRowTicks } from '../../../kit/table/row_ticks'
import type { RowKey } from '../../../kit/table/table_ticks'
import type { Task } from '../shared/task'

export interface TaskTicksDeps {
  /** All tasks of the list; null until they have loaded. */
  readonly tasks: () => readonly Task[] | null
  /** The filtered tasks, in the table's order. */
  readonly rows: () => readonly Task[]
  readonly who: () => unknown
}

const failureText = textByStatus(
  { 0: '数据服务暂时不可用', 401: '登录已过期，请重新登录', '5xx': '数据服务暂时不可用' },
  '请稍后再试',
  true,
)
/** Why a request failed: the service's message, except for an outage or expired login. */
export const refusalText = (response: ApiResult) => asReason(failureText(response))

export interface TaskBatch {
  /** Defaults to all ticked tasks that aren't hidden by a filter. */
  readonly tasks?: readonly Task[]
  /** Whether the action is possible for a task. */
  readonly can: (task: Task) => boolean
  /** The reason shown for tasks for which the action isn't possible. */
  readonly cannot: string
  readonly send: (task: Task) => Promise<ApiResult>
}

/**
 * Keeps the ticked tasks of a list and runs batch actions on them. Rows hidden by a filter stay
 * ticked, but batches leave them out.
 */
export function createTaskTicks({ tasks, rows, who }: TaskTicksDeps) {
  const ticks = createRowTicks(tasks)
  /** Why the last batch failed for a task, by task id. */
  const reasons = shallowRef<ReadonlyMap<RowKey, string>>(new Map())
  const { progress, run } = createRequestRunner(who)

  watch(
    () => ticks.state.ticked,
    (ticked) => (reasons.value = new Map([...reasons.value].filter(([id]) => ticked.has(id)))),
    { flush: 'sync' },
  )

  const state = reactive({
    ticked: computed(() => ticks.state.ticked),
    reasons,
    chosen: computed(() => rows().filter(({ id }) => ticks.state.ticked.has(id))),
  })

  /**
   * Sends one request per task. Tasks that succeed are unticked; the rest stay ticked and get a
   * reason. Resolves to null if another batch is running, or if another user signs in.
   */
  async function runBatch({ tasks: all = state.chosen, can, cannot, send }: TaskBatch) {
    const result = await run(all.filter(can), send)
    if (result === null) return null
    const done = new Set<RowKey>(result.done.map(({ id }) => id))
    const failed = result.failed.map(({ item, result: response }) => ({
      id: item.id,
      text: response.unanswered ? MAYBE_DONE : refusalText(response),
    }))
    const { refused, unansweredText } = batchFailures(result.failed, '件')
    const excluded = all.filter((task) => !can(task)).map(({ id }) => ({ id, text: cannot }))
    const why = new Map([...excluded, ...failed].map(({ id, text }) => [id, text]))
    reasons.value = why
    ticks.tick([...ticks.state.ticked].filter((id) => !done.has(id)))
    const first = all.find(({ id }) => why.has(id) && why.get(id) !== MAYBE_DONE)
    return {
      done: done.size,
      failed: refused.map(refusalText),
      excluded: excluded.length,
      /** Warning about requests without a response, which may have succeeded; else empty. */
      unansweredText,
      /** Title and reason of the first refused or excluded task; empty if there is none. */
      first: first ? `「${first.title}」：${why.get(first.id)}` : '',
    }
  }

  return Object.freeze({ state, tick: ticks.tick, progress, run: runBatch })
}

export type TaskTicks = ReturnType<typeof createTaskTicks>
