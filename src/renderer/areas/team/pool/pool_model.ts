import { computed, reactive, shallowReactive, watch } from 'vue'
import { shanghaiDate } from '../../../../core/tools/days'
import { createLoad } from '../../../base/model_kit/load'
import type { LoadContext } from '../../../base/model_kit/load'
import { readResponse } from '../../../base/model_kit/load_result'
import { saveRows } from '../../../base/model_kit/save_rows'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { createRowTicks } from '../../../kit/table/row_ticks'
import { OPEN_STATUSES } from '../../tasks/shared/task'
import type { TodoApi } from '../../tasks/shared/todo_api'
import type { DubanApi } from '../shared/duban_api'
import { parseBoard, shopTextOf } from '../supervision/board'
import type { PoolTask } from '../supervision/board'
import { growingTasks, isCut } from '../supervision/growing_tasks'
import { createTeamScope } from '../supervision/team_scope'
import { failureTextOf, maxWaitOf, shopGroupsOf, shopKeyOf } from '../supervision/team_texts'
import { createPoolAssignment } from './pool_assignment'
import { assigneesOf, candidatesOf, NO_FILTER, poolPageOf, filterTasks } from './pool_tasks'
import type { PoolPage } from './pool_tasks'
import { dueText, listText, waitText } from './pool_texts'

export interface PoolDeps extends ScreenDeps {
  readonly duban: Pick<DubanApi, 'board'>
  readonly todos: Pick<TodoApi, 'get' | 'list' | 'assignees' | 'assign' | 'batchAssign'>
  /** Called when other lists have to reload. */
  readonly changed: () => void
}

/** The unassigned tasks, and the people who can take them. */
export function createPool({ duban, todos, changed, ...deps }: PoolDeps) {
  const scope = createTeamScope(deps)
  const pool = createLoad({
    scope: () => ({ company: scope.company, source: scope.source }),
    ask(query, reading: LoadContext) {
      // Only the first page has the total.
      let total = reading.more ? (reading.previous as PoolPage).total : null
      return growingTasks<PoolPage>(
        todos,
        { ...query, scope: 'pool', status: OPEN_STATUSES },
        (data, cursor) => {
          const page = poolPageOf(data)
          if (cursor === null) total = page?.total ?? null
          return page && { ...page, total }
        },
        reading,
      )
    },
  })
  const board = createLoad({
    scope: () => scope.company,
    ask: async (company) => readResponse(await duban.board(company), parseBoard, failureTextOf),
  })
  const assignees = createLoad({
    ask: async () => readResponse(await todos.assignees(), assigneesOf, failureTextOf),
  })

  const state = shallowReactive({ filter: NO_FILTER })
  const tasks = computed(() => pool.state.data?.items ?? [])
  const ticks = createRowTicks(() => pool.state.data?.items ?? null)
  watch(
    () => scope.company,
    () => {
      state.filter = { ...NO_FILTER, keyword: state.filter.keyword }
      ticks.tick([])
    },
  )

  const today = computed(() => board.state.data?.today || shanghaiDate(0, deps.now()))
  const filtered = computed(() => filterTasks(tasks.value, state.filter))
  const shown = reactive({
    tasks,
    filtered,
    /** The ids of the ticked tasks that no filter hides. */
    chosen: computed(() =>
      filtered.value.map(({ id }) => id).filter((id) => ticks.state.ticked.has(id)),
    ),
    /** The day up to which waiting times are counted. */
    today,
    total: computed(() => pool.state.data && (pool.state.data.total ?? tasks.value.length)),
    /**
     * False until the first page has loaded, and if a failed page has cut the list off. Figures
     * counted from the rows are then shown as unknown.
     */
    isComplete: computed(() => pool.state.data !== null && !isCut(pool.state)),
    groups: computed(() => shopGroupsOf(tasks.value, today.value)),
    maxWait: computed(() => maxWaitOf(tasks.value, today.value)),
    failure: computed(() => {
      const { text } = pool.state
      const rest = isCut(pool.state) ? `下面是先取到的 ${tasks.value.length} 行。` : ''
      return text && `${text}：待分配的行暂时没有取到。${rest}`
    }),
  })

  /** The people who can take tasks in a company; those of all companies if `company` is empty. */
  const candidates = (company: string) =>
    candidatesOf(assignees.state.data ?? [], board.state.data?.people ?? [], company)

  function exportRows() {
    const { total } = shown
    saveRows<PoolTask>(deps, {
      name: `待分配_${shown.today}`,
      rows: shown.filtered,
      columns: [
        ['对象', ({ title }) => title],
        ['店铺', shopTextOf],
        ['清单', listText],
        ['等了', (task) => waitText(task, shown.today)],
        ['期限', dueText],
      ],
      done: (count) =>
        total !== null && tasks.value.length < total
          ? `已导出 ${count} 行；共 ${total} 行，本次未导出其余行`
          : `已导出 ${count} 行`,
    })
  }

  return Object.freeze({
    scope,
    pool,
    board,
    assignees,
    state,
    shown,
    ticks,
    candidates,
    assignment: createPoolAssignment({ ...deps, todos, scope, pool, ticks, changed }),
    /** The ids of all tasks in the same shop, including those hidden by filters. */
    idsOfSameShop: (task: PoolTask) =>
      tasks.value.filter((other) => shopKeyOf(other) === shopKeyOf(task)).map(({ id }) => id),
    /** Reloads the list, or continues with the failed page if the list was cut off. */
    retry: () => (isCut(pool.state) ? pool.more() : pool.load()),
    exportRows,
  })
}
export type Pool = ReturnType<typeof createPool>
