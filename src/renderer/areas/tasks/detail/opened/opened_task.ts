/**
 * The model of the open task: its data, related tasks, materials, drafts and rechecks (回查), which
 * show whether the task has helped.
 */
import { computed, onScopeDispose, reactive, watch } from 'vue'
import { shanghaiDate } from '../../../../../core/tools/days'
import { obj } from '../../../../../core/tools/readers'
import { createLoad } from '../../../../base/model_kit/load'
import type { LoadContext } from '../../../../base/model_kit/load'
import { loaded, readResponse } from '../../../../base/model_kit/load_result'
import { useReloads } from '../../../../base/model_kit/reloads'
import type { ScreenDeps } from '../../../../base/model_kit/screen_deps'
import { withMalformedText } from '../../../../base/requests/status_text'
import type { FailureText } from '../../../../base/requests/status_text'
import { isReadOnly, tdRoleOf } from '../../../../base/roles'
import { evidenceBundleOf, packageFailureText } from '../../evidence/execution_package'
import { loadFailureText, recheckFailureText } from '../../evidence/recheck'
import { recheckItemsOf } from '../../evidence/recheck_items'
import { OPEN_STATUSES, taskOf } from '../../shared/task'
import type { Task } from '../../shared/task'
import { allTaskPages } from '../../shared/task_pages'
import type { TodoApi } from '../../shared/todo_api'
import type { DraftStore } from '../drafts/task_drafts'
import { recheckDaysOf, recheckNote } from '../texts/recheck_days'
import { taskButtons } from '../texts/task_buttons'
import { taskTexts } from '../texts/task_texts'

export interface OpenedTaskDeps extends Pick<ScreenDeps, 'person' | 'now'> {
  readonly todos: Pick<TodoApi, 'get' | 'list' | 'opened' | 'evidence' | 'recheck'>
  /** The `scope` parameter for lists of tasks: `mine` or `all`. */
  readonly scope: () => string
  readonly linkHosts: () => readonly string[]
  readonly draftStore: Pick<DraftStore, 'of' | 'leave'>
}

/** Here a 404 means that the task is missing, not the endpoint. */
const taskFailureText: FailureText = (failure) =>
  failure.status === 404 ? '没有找到这件任务：可能已经删除，或不归你看' : loadFailureText(failure)
const recheckErrorText = withMalformedText(recheckFailureText, '回查结果格式不完整，请刷新重试')

/**
 * The order matters: `sharesObject` compares by position, so a customer is never matched with a
 * shop.
 */
const objectsOf = ({ customerId, shopCode }: Task) => [customerId, shopCode]
/** Whether two tasks have the same customer or the same shop. */
const sharesObject = (one: Task, other: Task) =>
  objectsOf(one).some((object, at) => object !== null && object === objectsOf(other)[at])

/**
 * Creates the four loads of one task. `related` reads the data of `task`, while the others need
 * only the id.
 */
function createLoads(id: number, { todos, scope }: OpenedTaskDeps) {
  const task = createLoad({
    ask: async () =>
      readResponse(await todos.get(id, { include_shop_names: true }), taskOf, taskFailureText),
  })

  /** Unfinished tasks for the same customer or shop. */
  const related = createLoad({
    // Null until the task has loaded, then its customer and shop.
    scope: () => task.state.data && objectsOf(task.state.data),
    async ask(objects, reading: LoadContext) {
      const { data } = task.state
      // Without a task, or with neither customer nor shop, nothing can be shared, so the result is
      // an empty list and no request is made.
      if (data === null || objects?.every((object) => object === null)) return loaded([])
      const params = { scope: scope(), status: OPEN_STATUSES, object_todo_id: id }
      const found = await allTaskPages(
        todos,
        params,
        { ...reading, previous: null },
        loadFailureText,
      )
      // Keeps the status of the paged result but narrows its items: the task itself is dropped, as
      // are tasks that share neither object. Two tasks without a customer don't match on that
      // account, because null is excluded. If `found.data` is null, it stays null instead of
      // looking like an empty list.
      return {
        ...found,
        data:
          found.data?.items.filter((other) => other.id !== id && sharesObject(data, other)) ?? null,
      }
    },
  })

  const materials = createLoad({
    ask: async () =>
      readResponse(
        await todos.evidence(id),
        (response) => evidenceBundleOf(response, id),
        packageFailureText,
      ),
  })
  const rechecks = createLoad({
    ask: async () =>
      readResponse(
        await todos.recheck(id),
        (response) => {
          // Accepts the nodes only if the response names this very task. A different id or a
          // missing list gives null, which differs from a valid but empty list of rechecks.
          const nodes = obj(response)?.todo_id === id ? obj(response)?.nodes : null
          return Array.isArray(nodes) ? recheckItemsOf(nodes) : null
        },
        recheckErrorText,
      ),
  })
  return { task, related, materials, rechecks }
}

/**
 * Connects the loads with the drafts and derives what the page shows. It has to run inside an
 * effect scope, because the watcher and the release of the drafts end with that scope.
 */
export function createOpenedTask(id: number, deps: OpenedTaskDeps) {
  const { todos, person, now, linkHosts, draftStore } = deps
  const loads = createLoads(id, deps)
  const all = Object.values(loads)
  useReloads(all, { newerData: true, newDay: true })

  // The drafts belong to the store, not to this model, so text typed earlier is there again. On
  // disposal `leave` removes them only if they are empty.
  const drafts = draftStore.of(id)
  onScopeDispose(() => draftStore.leave(id))

  const task = computed(() => loads.task.state.data)
  // Hands each newly loaded version to the drafts, where the field note takes its title and
  // company from it. `before` is null at the first load, which marks the opening; a reload that
  // replaces one task object with another doesn't count.
  watch(task, (data, before) => {
    drafts.task.value = data
    // The service is informed once per opening, not again after a reload.
    if (data !== null && before === null && !isReadOnly(person())) void todos.opened(id)
  })

  // A person without a role falls back to an empty string, which matches none of these.
  const isManager = computed(() => ['hq', 'boss', 'admin'].includes(tdRoleOf(person()) ?? ''))

  // `reactive` unwraps the computed values, so readers use `texts` or `buttons` without `.value`.
  // Until the task has loaded, `texts` is null and the other derived values are empty.
  return reactive({
    id,
    ...loads,
    drafts,
    isManager,
    texts: computed(() => task.value && taskTexts(task.value, linkHosts())),
    buttons: computed(() => (task.value ? taskButtons(task.value, isManager.value) : [])),
    recheckDays: computed(() =>
      task.value
        ? recheckDaysOf(task.value, loads.rechecks.state.data ?? [], shanghaiDate(0, now()))
        : [],
    ),
    recheckNote: computed(() =>
      task.value ? recheckNote(task.value, loads.rechecks.state.data ?? []) : '',
    ),
    // Starts all the loads at once and doesn't wait for them.
    reload: () => all.forEach((load) => void load.load()),
  })
}
export type OpenedTask = ReturnType<typeof createOpenedTask>
