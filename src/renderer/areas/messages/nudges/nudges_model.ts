/*
 * Joins nudge reminders with their cached tasks and offers the screen its rows, a nudge action and
 * an export. The reminders are taken from the messages without search or side list filters, and
 * the cache reads the same list, so filtering doesn't change which tasks are wanted. Rows are
 * derived from both and update when either changes. Nothing here loads tasks on creation: the
 * caller starts that through the cache's follow, and a refresh or a successful nudge loads them
 * again.
 */
import { computed, reactive, shallowReactive } from 'vue'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { writeFailureText } from '../../../base/requests/write_failure'
import { samePerson } from '../../../base/same_person'
import type { TodoApi } from '../../tasks/shared/todo_api'
import { wantedRows } from '../workspace/message_filter'
import type { MsgWorkspace } from '../workspace/workspace'
import { isOverdue, nudgeRowOf, SHEET_HEAD, sheetLine } from './nudge_rows'
import type { NudgeRow } from './nudge_rows'
import { createTaskCache } from './task_cache'

const EVERYTHING = { facet: 'all', keyword: '' }

export interface NudgesDeps extends Pick<ScreenDeps, 'toast' | 'who'> {
  readonly todos: Pick<TodoApi, 'get' | 'nudge'>
  readonly workspace: Pick<MsgWorkspace, 'state' | 'shown' | 'messages' | 'refresh' | 'exportTable'>
}

/** Shows nudge reminders with their tasks, and sends further nudges. */
export function createNudges({ todos, workspace, toast, who }: NudgesDeps) {
  const { messages, shown } = workspace
  const reminders = computed(() => wantedRows(messages.items, 'nudge', EVERYTHING))
  const tasks = createTaskCache({ todos, reminders: () => reminders.value })
  const state = shallowReactive({ nudging: false })

  const all = computed(() => reminders.value.map((message) => nudgeRowOf(message, tasks.state)))
  const found = computed(() => {
    // Search and company filters are applied by the workspace; matching by message id takes over
    // its result without repeating them.
    const ids = new Set(shown.rows.map(({ id }) => id))
    return all.value.filter(({ message }) => ids.has(message.id))
  })
  const view = reactive({
    all,
    /**
     * Rows that match the search and the company chosen in the side list. The tiles count these
     * rows, even while only overdue ones are shown.
     */
    found,
    rows: computed(() =>
      workspace.state.facet === 'overdue' ? found.value.filter(isOverdue) : found.value,
    ),
  })

  /** Why a task can't be nudged now; null if it can. */
  function nudgeDisabledReason({ task, gap }: NudgeRow): string | null {
    // The first reason that applies is returned, so a read-only person sees that reason even if
    // the task is missing too.
    if (shown.readOnly) return '只看身份不能催办'
    if (state.nudging) return '正在催办，请稍等'
    if (!task) return gap
    if (task.tier === 'info') return '知会档不催办'
    return task.canNudge ? null : '后台当前不允许催办（权限、状态或催办间隔限制）'
  }

  async function nudge(row: NudgeRow) {
    // The check is repeated here, so a second call while one nudge is being sent does nothing.
    if (row.taskId === null || nudgeDisabledReason(row) !== null) return
    const isSame = samePerson(who)
    state.nudging = true
    const response = await todos.nudge(row.taskId)
    // Reset before the person check, or nudging would stay blocked after someone else signs in.
    state.nudging = false
    if (!isSame()) return
    if (!response.ok) {
      const why = response.error || '再次催办没成功'
      return toast.error(writeFailureText(response, why, row.message.title))
    }
    toast.success('已再次催办')
    // The new count comes from the reloaded record; nothing is added locally.
    await tasks.reloadOne(row.taskId)
  }

  function exportRows() {
    if (messages.loading || messages.failed || tasks.state.busy)
      toast.warning('消息或任务记录未取全，请刷新后导出')
    else workspace.exportTable('催办清单', [SHEET_HEAD, ...view.rows.map(sheetLine)])
  }

  return Object.freeze({
    view,
    tasks,
    nudgeDisabledReason,
    nudge,
    exportRows,
    refresh: () => Promise.all([workspace.refresh(), tasks.reload()]),
  })
}
