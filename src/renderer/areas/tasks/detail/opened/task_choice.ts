/** The model of the task select: which task is open, and which others can be chosen. */
import { computed, reactive, watch } from 'vue'
import { idOf } from '../../../../../core/tools/readers'
import { createLoad } from '../../../../base/model_kit/load'
import type { ScreenDeps } from '../../../../base/model_kit/screen_deps'
import { tdRoleOf } from '../../../../base/roles'
import { loadFailureText } from '../../evidence/recheck'
import { OPEN_STATUSES, taskNumber } from '../../shared/task'
import type { Task } from '../../shared/task'
import { allTaskPages, taskViewParams } from '../../shared/task_pages'
import type { TodoApi } from '../../shared/todo_api'

export interface TaskChoiceDeps extends Pick<ScreenDeps, 'person' | 'view'> {
  readonly todos: Pick<TodoApi, 'list'>
  /**
   * `id` is the task to open, which other screens can set, too. `consumedId` is the task that was
   * opened last.
   */
  readonly focus: { id: number | null; consumedId: number | null }
}

type NamedTask = Pick<Task, 'id' | 'title'> & Partial<Pick<Task, 'companyName'>>

const MAX_OPTIONS = 100
/** Matches a task number or its beginning, such as t-47. */
const NUMBER = /^(?:t-?)?(\d{0,12})$/

/**
 * The options of the task select that match the typed text. A typed task number is always offered,
 * even if the list lacks it, and so is the open task while nothing is typed.
 */
export function taskOptions(
  candidates: readonly NamedTask[],
  current: NamedTask | null,
  typed: string,
) {
  const text = typed.trim().toLowerCase()
  const byNumber = text === '' ? null : NUMBER.exec(text)
  const number = idOf(Number(byNumber?.[1]))
  const lacks = (id: number) => candidates.every((task) => task.id !== id)
  const options = [
    ...(number !== null && number !== current?.id && lacks(number)
      ? [{ id: number, title: '' }]
      : []),
    ...(current && lacks(current.id) ? [current] : []),
    ...candidates,
  ].map(({ id, title, companyName }: NamedTask) => ({
    value: id,
    label: [byNumber && taskNumber({ id }), title, companyName].filter(Boolean).join(' · '),
  }))
  const isNamed = ({ value }: { readonly value: number }) => value === number
  const found = options.filter(
    (option) => !isNamed(option) && option.label.toLowerCase().includes(text),
  )
  const shown = [...options.filter(isNamed), ...found.slice(0, MAX_OPTIONS)]
  const chosen = options.find(({ value }) => value === current?.id)
  return text || !chosen || shown.includes(chosen) ? shown : [chosen, ...shown]
}

export function createTaskChoice({ todos, person, view, focus }: TaskChoiceDeps) {
  const scope = computed(() => {
    const role = tdRoleOf(person())
    return role === 'hq' || role === 'boss' ? 'all' : 'mine'
  })
  const candidates = createLoad({
    scope: () => ({ ...taskViewParams(view), scope: scope.value }),
    ask: (params, reading) =>
      allTaskPages(
        todos,
        { ...params, status: OPEN_STATUSES, single_only: true },
        reading,
        loadFailureText,
      ),
  })

  const state = reactive({
    scope,
    /** Increases each time a task is opened or closed, and when the open task is opened again. */
    opening: 0,
  })

  function choose(id: number | null) {
    Object.assign(focus, { id, consumedId: null })
  }

  watch(
    () => [focus.id, focus.consumedId],
    () => {
      if (focus.id !== null && focus.id === focus.consumedId) return
      focus.consumedId = focus.id
      state.opening += 1
    },
    { immediate: true },
  )
  // After a change of company or shop, the first task of the new list is opened.
  watch(candidates.scope, () => choose(null))
  watch(
    () => candidates.state.data,
    (found) => {
      const [first] = found?.items ?? []
      if (focus.id === null && first) choose(first.id)
    },
  )

  return Object.freeze({ state, candidates, choose })
}
export type TaskChoice = ReturnType<typeof createTaskChoice>
