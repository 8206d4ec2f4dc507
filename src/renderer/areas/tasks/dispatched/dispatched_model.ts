/*
 * Loads all pages of the open tasks that the user assigned, and derives the rows and texts from
 * that list together with the chosen stage and filter. Nudges go out for one task or for the
 * ticked ones. Afterwards the list is loaded again, so that counts, rows and texts follow the
 * service instead of being adjusted here.
 */
import { computed, reactive, shallowReactive } from 'vue'
import { writeFailureText } from '../../../base/requests/write_failure'
import { samePerson } from '../../../base/same_person'
import { canDo, dueText, OPEN_STATUSES, ownerText, statusText, taskNumber } from '../shared/task'
import type { Task } from '../shared/task'
import { allTaskPages } from '../shared/task_pages'
import type { TodoApi } from '../shared/todo_api'
import { createTaskList } from '../task_list/task_list'
import type { TaskListDeps } from '../task_list/task_list'
import { createTaskTicks, refusalText } from '../task_list/task_ticks'
import { NO_FILTER, progressOf, sentOn, filterTasks } from './dispatched'
import { dispatchedTexts } from './dispatched_texts'

export interface DispatchedDeps extends TaskListDeps {
  readonly todos: Pick<TodoApi, 'list' | 'nudge'>
  /** Whether the user can open the 已结束与回查结果 screen. */
  readonly canOpenEnded: () => boolean
}

/** Model of the 我派出的 screen: open tasks that the user assigned to others, and nudges (催办). */
export function createDispatched({ todos, canOpenEnded, ...deps }: DispatchedDeps) {
  const { who, toast } = deps
  // Only the top level is reactive: a new filter has to replace the old object, since changing a
  // field inside it would not update the rows.
  const state = shallowReactive({ stage: 'all', filter: NO_FILTER })
  const common = createTaskList(
    deps,
    () => ({ scope: 'assigned' }),
    (query, reading) => allTaskPages(todos, { ...query, status: OPEN_STATUSES }, reading),
  )
  const { list } = common
  // Filters the loaded tasks without a new request.
  const rows = computed(() => filterTasks(list.state.data?.items ?? [], state.stage, state.filter))
  const ticks = createTaskTicks({
    // Passes null before the first load, which keeps "not loaded" apart from an empty list.
    tasks: () => list.state.data?.items ?? null,
    rows: () => rows.value,
    who,
  })

  async function nudge(task: Task) {
    // Has to be taken before the request, as it is compared afterwards. If the person has changed
    // by then, neither a message nor a reload follows.
    const isSame = samePerson(who)
    const response = await todos.nudge(task.id)
    if (!isSame()) return
    // Reloads after a refusal, too, as the task has probably changed since it was loaded.
    void list.load()
    if (response.ok) return toast.success(`已催办：${ownerText(task)}`)
    toast.warning(
      writeFailureText(response, `「${task.title}」没催成：${refusalText(response)}`, task.title),
    )
  }

  // Tasks that fail the check count as excluded and are not sent. The other ticked tasks are
  // nudged, and one message sums up the run.
  async function nudgeTicked() {
    const result = await ticks.run({
      can: (task) => canDo(task, 'nudge'),
      cannot: '当前不能催办',
      send: ({ id }) => todos.nudge(id),
    })
    // Without a result there is neither a message nor a reload.
    if (!result) return
    const { done, failed, excluded, first, unansweredText } = result
    // One refused and one excluded task read as 2 件没催成.
    const failures = failed.length + excluded
    const refused = failures > 0 ? `${failures} 件没催成，${first}` : ''
    // Any refusal or unanswered request turns the message into a warning, which leaves out how
    // many nudges succeeded.
    if (refused || unansweredText)
      toast.warning([refused, unansweredText].filter(Boolean).join('；'))
    else toast.success(`已催 ${done} 件`)
    void list.load()
  }

  // Exports the rows that pass the current stage and filter, not the whole list.
  const exportRows = () =>
    common.saveRows({
      name: '我派出的',
      rows: rows.value,
      columns: [
        ['任务号', taskNumber],
        ['对象 / 要做的事', ({ title }) => title],
        ['公司', ({ companyName }) => companyName],
        ['负责人', ownerText],
        ['期限', dueText],
        ['停留天数', ({ updatedAt }) => common.daysText(updatedAt)],
        ['状态', statusText],
        ['派出日', sentOn],
      ],
    })

  // The own members follow the spread, so they win over members of the same name in common. The
  // reactive object unwraps the computed values: readers use shown.rows without .value.
  return Object.freeze({
    ...common,
    state,
    shown: reactive({
      rows,
      texts: computed(() =>
        dispatchedTexts({
          progress: progressOf(list.state.data),
          isHeadOffice: common.role === 'hq',
          widestScope: common.scopeText(common.widestScope),
          missing: common.missing(),
          stage: state.stage,
          canOpenEnded: canOpenEnded(),
          isFiltered:
            state.stage !== 'all' ||
            state.filter.status !== '' ||
            state.filter.keyword.trim() !== '',
        }),
      ),
    }),
    ticks,
    nudge,
    nudgeTicked,
    exportRows,
  })
}
