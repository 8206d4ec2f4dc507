import { computed, reactive, shallowRef, watch } from 'vue'
import type { ApiResult } from '../../../../shared/records'
import { createRequestRunner } from '../../../base/requests/request_runner'
import { textByStatus } from '../../../base/requests/status_text'
import { MAYBE_DONE, batchFailures } from '../../../base/requests/write_failure'
import { createRowTicks } from '../../../kit/table/row_ticks'
import type { RowKey } from '../../../kit/table/table_ticks'
import type { Task } from '../shared/task'

export interface TaskTicksDeps {
  /** All tasks of the list; null while there are none yet. */
  readonly tasks: () => readonly Task[] | null
  /** Those that the filters leave, in the table's order. */
  readonly rows: () => readonly Task[]
  readonly who: () => unknown
}

/** Why one task was left as it was; the service knows best. */
export const refusalText = textByStatus(
  { 0: '数据服务暂时不可用', 401: '登录已过期，请重新登录', '5xx': '数据服务暂时不可用' },
  '没办成，请稍后再试',
  true,
)

export interface TaskBatch {
  /** All chosen ones, unless the batch was begun with fewer. */
  readonly tasks?: readonly Task[]
  /** Whether a task can take part, and what to say about one that can't. */
  readonly can: (task: Task) => boolean
  readonly cannot: string
  readonly send: (task: Task) => Promise<ApiResult>
}

/**
 * The ticked tasks of a list, and what is done with all of them. Ticks on rows that a filter hides
 * stay, but count for nothing meanwhile.
 */
export function createTaskTicks({ tasks, rows, who }: TaskTicksDeps) {
  const ticks = createRowTicks(tasks)
  /** Why the last batch left a task as it was, by its number. */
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
   * Does something with each chosen task. What is done loses its tick; all others keep theirs and get
   * a reason. Answers null when another batch is under way, or somebody else has signed in meanwhile.
   */
  async function runBatch({ tasks: all = state.chosen, can, cannot, send }: TaskBatch) {
    const result = await run(all.filter(can), send)
    if (result === null) return null
    const done = new Set<RowKey>(result.done.map(({ id }) => id))
    const failed = result.failed.map(({ item, result: response }) => ({
      id: item.id,
      text: response.unanswered ? MAYBE_DONE : refusalText(response),
    }))
    const { refused, doubt } = batchFailures(result.failed, '件')
    const left = all.filter((task) => !can(task)).map(({ id }) => ({ id, text: cannot }))
    const why = new Map([...left, ...failed].map(({ id, text }) => [id, text]))
    reasons.value = why
    ticks.tick([...ticks.state.ticked].filter((id) => !done.has(id)))
    const first = all.find(({ id }) => why.has(id) && why.get(id) !== MAYBE_DONE)
    return {
      done: done.size,
      failed: refused.map(refusalText),
      left: left.length,
      /** On those of which nobody knows; empty when there are none. */
      doubt,
      /** The first task that was left as it was, and why; empty when there is none. */
      first: first ? `「${first.title}」：${why.get(first.id)}` : '',
    }
  }

  return Object.freeze({ state, tick: ticks.tick, progress, run: runBatch })
}

export type TaskTicks = ReturnType<typeof createTaskTicks>
