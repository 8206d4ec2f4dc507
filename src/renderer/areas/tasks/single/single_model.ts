/*
 * Holds the state of the screen for single tasks and derives from it what is shown. The shared
 * task list calls `readSources` with the current scope; the merged tasks are then sorted, filtered
 * into `rows` and summed up in texts. Ticks and export work on the same `rows`, so they follow the
 * filter.
 */
import { computed, reactive, shallowReactive } from 'vue'
import type { LoadContext } from '../../../base/model_kit/load'
import { failed, loaded } from '../../../base/model_kit/load_result'
import type { LoadResult } from '../../../base/model_kit/load_result'
import type { Params } from '../../../base/requests/api'
import { uniqueReasons } from '../../../base/requests/status_text'
import {
  dueText,
  OPEN_STATUSES,
  ownerText,
  sourceText,
  statusText,
  taskNumber,
} from '../shared/task'
import type { Task, TaskPage } from '../shared/task'
import { allTaskPages } from '../shared/task_pages'
import type { TodoApi } from '../shared/todo_api'
import { createTaskList } from '../task_list/task_list'
import type { TaskListDeps } from '../task_list/task_list'
import { createTaskTicks } from '../task_list/task_ticks'
import { sortByTier, NO_FILTER, singleTasksOf, SOURCES, filterTasks } from './single_tasks'
import { singleTexts } from './single_texts'

/** Loads the tasks of all sources. Fails if any source fails, as a list with gaps would mislead. */
async function readSources(
  todos: Pick<TodoApi, 'list'>,
  query: Params,
  reading: LoadContext,
): Promise<LoadResult<TaskPage>> {
  // The fixed parameters come after `query`, so the query can't override them.
  const common = { ...query, status: OPEN_STATUSES, single_only: true }
  const responses = await Promise.all(
    SOURCES.map(({ value }) => allTaskPages(todos, { ...common, source: value }, reading)),
  )
  // A failed source has null data; an empty one has a page without items and doesn't count as
  // refused.
  const [refused, ...others] = responses.filter(({ data }) => data === null)
  // A task can come from two sources. `singleTasksOf` keeps one entry for it, so the lists must be
  // joined before the call.
  if (!refused) return loaded(singleTasksOf(responses.flatMap(({ data }) => data ?? [])))
  const texts = [refused, ...others].map(({ text }) => text)
  // Equal reasons are shown once: 403, 500 and 503 give two texts, since the last two share one.
  // The status is that of the first refused source in the order of `SOURCES`.
  return failed(uniqueReasons(texts).join('；'), refused.status)
}

export interface SingleTasksDeps extends TaskListDeps {
  readonly todos: Pick<TodoApi, 'list'>
  /** Shop names by shop code, for tasks that the service sends without a shop name. */
  readonly shopNames: () => ReadonlyMap<string, string>
}

/** Model of the 单件任务 screen: tasks that belong to no daily list. */
export function createSingleTasks({ todos, shopNames, ...deps }: SingleTasksDeps) {
  // Only the top level is reactive. A new filter has to replace the whole object; changing its
  // `keyword` in place would update nothing.
  const state = shallowReactive({ scope: 'mine', filter: NO_FILTER })
  const common = createTaskList(
    deps,
    () => ({ scope: state.scope }),
    (query, reading) => readSources(todos, query, reading),
  )
  // Managers start with everybody's tasks. This has to be set before the first load, which sends
  // the scope.
  if (common.isManager) state.scope = 'all'

  const shopOf = (task: Task): string =>
    task.shopName || (shopNames().get(task.shopCode ?? '') ?? '')
  // Stays null until tasks have loaded, so that the texts can show a missing number instead of 0.
  const tasks = computed(() => {
    const { data } = common.list.state
    return data && sortByTier(data.items)
  })

  const rows = computed(() => filterTasks(tasks.value ?? [], state.filter, shopOf))
  const widestScope = computed(() => common.scopeText(common.widestScope))

  const exportRows = () =>
    common.saveRows({
      name: '单件任务',
      rows: rows.value,
      columns: [
        ['任务号', taskNumber],
        ['对象 / 要做的事', ({ title }) => title],
        ['档', ({ tierLabel }) => tierLabel],
        ['来源', sourceText],
        ['公司', ({ companyName }) => companyName],
        ['负责人', ownerText],
        ['期限', dueText],
        ['等了多久', ({ createdAt }) => common.daysText(createdAt)],
        ['状态', statusText],
      ],
      emptyText: '现在没有可导出的单',
    })

  // `shown` unwraps the computed values, so users read `shown.rows` without `.value`. Taking
  // `rows` out of it gives the list of that moment, which later filters don't change.
  return Object.freeze({
    ...common,
    state,
    shown: reactive({
      rows,
      widestScope,
      texts: computed(() =>
        singleTexts({
          tasks: tasks.value,
          rows: rows.value,
          missing: common.missing(),
          role: common.role,
          whose: state.scope === 'mine' ? common.scopeText('只看我的') : widestScope.value,
          widestScope: widestScope.value,
        }),
      ),
    }),
    ticks: createTaskTicks({ tasks: () => tasks.value, rows: () => rows.value, who: deps.who }),
    shopOf,
    exportRows,
  })
}
