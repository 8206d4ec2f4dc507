/*
 * Submits or drops the ticked tasks as one batch, after a dialog that asks for a note. Opening a
 * batch fixes which tasks belong to it and creates a form; saving the form checks the note and the
 * tasks, runs the requests through `ticks` and reloads the list. What `send` returns decides about
 * the dialog: null closes it, and a text keeps it open for another try.
 */
import { shallowReactive } from 'vue'
import type { ApiResult } from '../../../../shared/records'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { STILL_RUNNING } from '../../../base/requests/request_runner'
import { createForm } from '../../../kit/dialogs/form'
import type { Form } from '../../../kit/dialogs/form'
import { canDo, canSubmit } from '../shared/task'
import type { Task } from '../shared/task'
import type { TodoApi } from '../shared/todo_api'
import type { TaskTicks } from '../task_list/task_ticks'

type Todos = Pick<TodoApi, 'submit' | 'drop'>

/**
 * `can` selects the tasks to send, and `cannot` completes the sentence that is shown when none
 * qualifies.
 */
interface Batch {
  readonly title: string
  readonly hint: string
  readonly needsNote: boolean
  readonly can: (task: Task) => boolean
  readonly cannot: string
  readonly send: (todos: Todos, id: number, note: string) => Promise<ApiResult>
}

const BATCHES = {
  submit: {
    title: '批量提交',
    hint: '写清做了什么，结果怎样（选填）',
    needsNote: false,
    can: canSubmit,
    cannot: '现在不能提交',
    send: (todos, id, note) => todos.submit(id, { note }),
  },
  drop: {
    title: '批量申请不做',
    hint: '写清为什么不办（必填）',
    needsNote: true,
    can: (task) => canDo(task, 'drop'),
    cannot: '现在不能申请不做',
    send: (todos, id, note) => todos.drop(id, { reason: note, reason_code: 'other' }),
  },
} as const satisfies Record<string, Batch>

interface Opened {
  readonly batch: Batch
  readonly tasks: () => readonly Task[]
  readonly form: Form<{ note: string }>
}

export interface SingleBatchDeps extends Pick<ScreenDeps, 'toast' | 'who'> {
  readonly todos: Todos
  readonly ticks: TaskTicks
  readonly reload: () => unknown
}

export function createSingleBatch({ todos, ticks, toast, who, reload }: SingleBatchDeps) {
  // Shallow, because only replacing `opened` has to be noticed here; the form has its own state.
  const state = shallowReactive({ opened: null as Opened | null })

  async function send(batch: Batch, tasks: readonly Task[], note: string) {
    if (batch.needsNote && note === '') return { text: '写清为什么不办', fields: ['note'] as const }
    // One suitable task is enough. With tasks 1 and 3 ticked and only 3 droppable, the batch goes
    // ahead with 3.
    if (!tasks.some(batch.can)) return `选中的件${batch.cannot}`
    const result = await ticks.run({
      ...batch,
      tasks,
      // Must come after the spread, to replace the batch's own `send`, which takes other
      // arguments.
      send: ({ id }) => batch.send(todos, id, note),
    })
    // Comes before the result is examined, because some tasks may be done even if others were
    // refused.
    void reload()
    if (!result) return STILL_RUNNING
    const { done, failed, unansweredText } = result
    // Gives the number of refusals but only the first reason.
    const refused = failed.length > 0 ? `${failed.length} 件没办成：${String(failed[0])}` : ''
    if (refused || unansweredText) return [refused, unansweredText].filter(Boolean).join('；')
    toast.success(`已提交 ${done} 件`)
    return null
  }

  return Object.freeze({
    state,
    // The tasks are looked up again at each save. Those already done have lost their ticks, so a
    // retry covers only the rest.
    open(mode: keyof typeof BATCHES) {
      const batch = BATCHES[mode]
      const ids = new Set(ticks.state.chosen.map(({ id }) => id))
      // Tasks ticked later aren't added, even if the form reopens after a failure.
      const tasks = () => ticks.state.chosen.filter(({ id }) => ids.has(id))
      const form = createForm(
        { note: '' },
        { save: ({ note }) => send(batch, tasks(), note.trim()), toast, who },
      )
      state.opened = { batch, tasks, form }
    },
  })
}

export type SingleBatch = ReturnType<typeof createSingleBatch>
