/*
 * Joins the list of ended tasks with recheck results and feedback, and derives from them the rows,
 * texts, cells and export of the screen. `common` loads the pages of the list, and
 * `createRechecks` watches that list through `tasks` to load the details of its latest tasks.
 * `results`, `rows` and `shown.texts` are computed from these loads and from `state`, so they
 * follow whenever a load finishes or a filter changes. A list that hasn't loaded stays null, apart
 * from an empty one, because the texts differ for the two.
 */
import { computed, reactive, shallowReactive, watch } from 'vue'
import { dateOnly } from '../../../../core/tools/days'
import { DASH } from '../../../../core/tools/numbers'
import {
  closeCategoryOf,
  closeWayTextOf,
  loadFailureText,
  recheckCellOf,
} from '../evidence/recheck'
import type { RecheckTask } from '../evidence/recheck'
import { RECHECK_DAYS, recheckDayLabel } from '../evidence/recheck_milestones'
import { ENDED_STATUSES, taskNumber } from '../shared/task'
import type { Task } from '../shared/task'
import { allTaskPages } from '../shared/task_pages'
import type { TodoApi } from '../shared/todo_api'
import { exportedText } from '../task_list/list_texts'
import { createTaskList } from '../task_list/task_list'
import type { TaskListDeps } from '../task_list/task_list'
import { endedOn, NO_FILTER, filterTasks } from './ended'
import { endedTexts, whoseText } from './ended_texts'
import { createRechecks } from './rechecks'

export interface EndedDeps extends TaskListDeps {
  readonly todos: Pick<TodoApi, 'list' | 'recheck' | 'get'>
}

/** Model of the 已结束与回查结果 screen: ended tasks, with recheck results for the latest ones. */
export function createEnded({ todos, ...deps }: EndedDeps) {
  // Tracks only the two properties themselves, so a new filter must replace `filter` as a whole.
  // Writing into it wouldn't refresh `rows`, and would change the shared `NO_FILTER`.
  const state = shallowReactive({ way: 'all', filter: NO_FILTER })
  // The loading callback refers to `common` itself, so it can run only after `createTaskList` has
  // returned. Reading `isManager` inside it also means that the scope is chosen anew at each load.
  const common = createTaskList(
    deps,
    () => ({}),
    (query, reading) =>
      allTaskPages(
        todos,
        {
          ...query,
          scope: common.isManager ? 'all' : 'mine',
          status: ENDED_STATUSES,
          ended_latest: true,
        },
        reading,
        loadFailureText,
      ),
  )
  const tasks = () => common.list.state.data?.items ?? null
  const rechecks = createRechecks(todos, tasks, common.list.scope)
  // Empty while feedback is loading, for tasks past the latest ones, and for tasks without
  // feedback. The callers can't tell these cases apart.
  const feedbackOf = ({ id }: Task) => rechecks.feedback.data?.get(id) ?? ''

  /** The recheck results that have loaded, by task id. */
  const results = computed(
    () =>
      new Map(
        rechecks.latest().flatMap(({ id, doneAt }): [number, RecheckTask][] => {
          // Tasks without loaded nodes get no entry, which `cellOf` turns into a dash. An empty
          // array of nodes is truthy and does get an entry, so its cells are worked out from
          // `doneAt`.
          const nodes = rechecks.nodes.data?.get(id)
          return nodes ? [[id, { id, doneAt: dateOnly(doneAt), nodes }]] : []
        }),
      ),
  )

  // Reads feedback through `feedbackOf`, so a keyword that occurs only in feedback finds its task
  // once the feedback has arrived.
  const rows = computed(() => filterTasks(tasks() ?? [], state.way, state.filter, feedbackOf))

  // If no task has a known category, the filter by 关闭方式 is disabled and must be reset.
  watch(
    tasks,
    (now) => {
      // Without a known category no task would match a chosen way and the rows would stay empty.
      // `every` is also true for an empty list, which therefore resets the choice too, while a
      // null list leaves it alone.
      if (now?.every((task) => closeCategoryOf(task) === '')) state.way = 'all'
    },
    { flush: 'sync' },
  )

  /** Text in the column of a recheck day; a dash if the task's rechecks haven't been loaded. */
  function cellOf(task: Task, day: number): string {
    const recheck = results.value.get(task.id)
    return recheck ? recheckCellOf(recheck, day, common.today()) : DASH
  }

  // Saves the rows that pass the current filters, not the whole list.
  const exportRows = () =>
    common.saveRows({
      name: '已结束与回查结果',
      rows: rows.value,
      columns: [
        ['任务号', taskNumber],
        ['对象', ({ title }) => title],
        ['公司', ({ companyName }) => companyName],
        ['关闭方式', closeWayTextOf],
        ['员工反馈', (task) => feedbackOf(task) || DASH],
        ['完成日', endedOn],
        ...RECHECK_DAYS.map(
          (day) => [recheckDayLabel(day), (task: Task) => cellOf(task, day)] as const,
        ),
      ],
      // The 20 is written out here, so it must be changed together with `MAX_RECHECKED`.
      done: (count) => `${exportedText(count)}；回查和员工反馈只读取最近 20 件，其余缺数`,
    })

  return Object.freeze({
    ...common,
    state,
    shown: reactive({
      rows,
      texts: computed(() =>
        endedTexts({
          tasks: tasks(),
          missing: common.missing(DASH),
          whose: whoseText(common.role, common.scopeText),
          rechecked: rechecks.nodes,
          results: [...results.value.values()],
          feedbackFailure: rechecks.feedback.text,
          today: common.today(),
        }),
      ),
    }),
    feedbackOf,
    cellOf,
    exportRows,
  })
}
