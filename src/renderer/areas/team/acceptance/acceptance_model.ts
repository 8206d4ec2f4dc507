import { computed, reactive, shallowReactive, watch } from 'vue'
import { createLoad } from '../../../base/model_kit/load'
import type { LoadContext } from '../../../base/model_kit/load'
import { readResponse } from '../../../base/model_kit/load_result'
import { saveRows } from '../../../base/model_kit/save_rows'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { createRowTicks } from '../../../kit/table/row_ticks'
import type { TodoApi } from '../../tasks/shared/todo_api'
import type { DubanApi } from '../shared/duban_api'
import { parseBoard } from '../supervision/board'
import { growingTasks, isCut } from '../supervision/growing_tasks'
import { createTeamScope } from '../supervision/team_scope'
import { failureTextOf } from '../supervision/team_texts'
import { createDeciding } from './deciding'
import { ALL_LISTS, programText, statusOf, waitingPageOf, waitingRows, filterRows } from './waiting'

export interface AcceptanceDeps extends ScreenDeps {
  readonly duban: Pick<DubanApi, 'board' | 'acceptBatch'>
  readonly todos: Pick<TodoApi, 'list' | 'accept' | 'reject'>
  /** Called when other lists have to reload. */
  readonly changed: () => void
}

/** Lists the tasks that wait for acceptance (待验收), and accepts or rejects them. */
export function createAcceptance({ duban, todos, changed, ...deps }: AcceptanceDeps) {
  const scope = createTeamScope(deps)
  const scopeQuery = () => ({ company: scope.company, source: scope.source })
  const board = createLoad({
    scope: scopeQuery,
    ask: async ({ company, source }) =>
      readResponse(await duban.board(company, source), parseBoard, failureTextOf),
  })
  const list = createLoad({
    scope: scopeQuery,
    ask: (query, reading: LoadContext) =>
      growingTasks(
        todos,
        { ...query, scope: 'all', status: 'check,in_progress' },
        waitingPageOf,
        reading,
      ),
  })

  const state = shallowReactive({ list: ALL_LISTS, keyword: '' })
  const rows = computed(() => waitingRows(board.state.data, list.state.data))
  const hasLoaded = computed(() => board.state.data !== null && list.state.data !== null)
  const ticks = createRowTicks(() => (hasLoaded.value ? rows.value : null))
  watch(
    () => scope.company,
    () => {
      state.list = ALL_LISTS
      ticks.tick([])
    },
  )

  const filtered = computed(() => filterRows(rows.value, state))
  /** The ticked tasks that no filter hides. */
  const chosen = computed(() => filtered.value.filter(({ id }) => ticks.state.ticked.has(id)))

  const shown = reactive({
    /** All waiting tasks. */
    rows,
    /** The waiting tasks that match the filters. */
    filtered,
    chosen,
    /**
     * False until the board and the list have data, and if a failed page has cut the list off. Counts
     * are hidden then.
     */
    isComplete: computed(() => hasLoaded.value && !isCut(list.state)),
    failure: computed(() => {
      const text = board.state.text || list.state.text
      return text && `${text}：待验收的单暂时没有取到。`
    }),
    today: computed(() => board.state.data?.today || '暂时没有'),
  })

  /**
   * Why an export would be incomplete; empty if it is complete. The board doesn't matter here: the
   * task list has all tasks that the user may accept.
   */
  function lacks() {
    if (list.state.data?.next === null) return ''
    return list.state.text ? shown.failure : '待验收的单还没有取全，请稍后再导出'
  }
  const exportRows = () =>
    saveRows(deps, {
      name: `待验收_${shown.today}`,
      rows: shown.filtered,
      columns: [
        ['对象', ({ title }) => title],
        ['清单', (row) => row.list],
        ['店铺', ({ shop }) => shop],
        ['提交人', ({ submitter }) => submitter],
        ['员工反馈', ({ feedback }) => feedback],
        ['程序核对', ({ program }) => programText(program, '：')],
        ['状态', statusOf],
      ],
      failureText: lacks(),
      done: (count) => `已导出 ${count} 件`,
    })

  return Object.freeze({
    scope,
    board,
    list,
    state,
    shown,
    ticks,
    deciding: createDeciding({ ...deps, duban, todos, scope, board, list, chosen, ticks, changed }),
    /** Reloads the board or list that failed. A cut-off list continues with the failed page. */
    retry() {
      if (board.state.text) void board.load()
      if (list.state.text) void (isCut(list.state) ? list.more() : list.load())
    },
    exportRows,
  })
}
