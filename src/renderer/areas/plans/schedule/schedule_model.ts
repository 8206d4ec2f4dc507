/**
 * The user's schedule: lists of plan items, and the actions to complete, postpone and delete them.
 */
import { computed, reactive, shallowReactive } from 'vue'
import { addDays } from '../../../../core/tools/days'
import { createTurn } from '../../../../core/tools/turn'
import type { ApiResult } from '../../../../shared/records'
import { emptyReason } from '../../../base/model_kit/load'
import { saveRows } from '../../../base/model_kit/save_rows'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { deleteFailureText } from '../../../base/requests/delete_failure'
import { appFailureText, asReason, textByStatus } from '../../../base/requests/status_text'
import { writeFailureText } from '../../../base/requests/write_failure'
import { isReadOnly, tdRoleOf } from '../../../base/roles'
import { samePerson } from '../../../base/same_person'
import type { Question } from '../../../kit/dialogs/confirm'
import type { Reschedule } from '../dialogs/plan_times'
import {
  categoryText,
  ownerOf,
  planStatusText,
  priorityText,
  timeRange,
} from '../records/plan_texts'
import type { PlanApi } from '../shared/plan_api'
import type { PlanTask } from '../shared/plan_task'
import { dayPrefix, LANES, laneTasks } from './lanes'
import type { Lane } from './lanes'
import { postponeChoices } from './postpone'
import { createScheduleLoads } from './schedule_loads'
import type { ScheduleRequests } from './schedule_loads'

/** Why a write failed: the service's own message, or else ours for the status. */
function failureReason(response: ApiResult, failed: string, title: string) {
  const why = textByStatus({}, appFailureText(response), true)(response)
  return writeFailureText(response, `${failed}（${asReason(why)}）`, title)
}

/**
 * `ask` shows a confirmation and resolves to the answer. `onPostponed` is called after a
 * postponement has succeeded, not after a refused one.
 */
export interface ScheduleDeps extends ScreenDeps {
  readonly plans: ScheduleRequests & Pick<PlanApi, 'setTaskStatus' | 'reschedule' | 'deleteTask'>
  readonly ask: (question: Question) => Promise<boolean>
  readonly onPostponed: () => void
}

/**
 * Joins the loads, the selected lane and the drawer. The writes go through `loads.edit` after the
 * service has accepted them, so the lists show the change without a reload.
 */
export function createSchedule(deps: ScheduleDeps) {
  const { plans, person, now, toast, who, ask, onPostponed } = deps
  const loads = createScheduleLoads(plans, now)
  const { today, tomorrow, week, goals, overdue } = loads
  const state = shallowReactive({
    lane: 'today' as Lane,
    /** The item in the drawer, as it was when it was opened. */
    opened: null as PlanTask | null,
    postponing: null as number | null,
  })

  // A list is empty both before loading and after a failure without data. To tell that from a day
  // without items, look at the load's state.
  const lists = reactive({
    today: computed(() => today.state.data ?? []),
    tomorrow: computed(() => tomorrow.state.data ?? []),
    week: computed(() => week.state.data?.tasks ?? []),
    overdue: computed(() => overdue.state.data ?? []),
  })
  // Maps each lane to the load that feeds it. Late items of this week come out of the week's data,
  // so both lanes share one load and its failures.
  const loadOf = { today, tomorrow, week, late: week, yearLate: overdue, goals }
  const readOnly = computed(() => isReadOnly(person()))
  const role = computed(() => tdRoleOf(person()))

  /** Makes `focus` drop its result if an item was opened or closed during the search. */
  const opening = createTurn()
  // Closing goes through here too, so it also cancels a search that is still running.
  function open(task: PlanTask | null) {
    opening.next()
    state.opened = task
  }
  const close = () => open(null)

  // Changes the status at the service first, then in the lists. It does nothing in read-only mode,
  // and drops the answer if the user has changed while waiting.
  async function setStatus(
    { id, title }: PlanTask,
    status: 'pending' | 'completed' | 'cancelled',
    message: string,
  ) {
    if (readOnly.value) return
    const isSame = samePerson(who)
    const response = await plans.setTaskStatus(id, status)
    if (!isSame()) return
    if (!response.ok) return toast.error(failureReason(response, '状态没改成', title))
    // An item that is done or cancelled can't be overdue. For 'pending' this is `false`, which
    // spreads to nothing, so the item's mark stays as it was.
    const settled = status !== 'pending' && { overdue: false }
    loads.edit(id, (task) => ({ ...task, status, ...settled }))
    toast.success(message)
    // `opened` is a copy from before the change, so the drawer is closed rather than left showing
    // the old status.
    if (state.opened?.id === id) close()
  }

  // Moves the item in the lists that hold it and drops it where the new date doesn't fit. It isn't
  // inserted elsewhere: an item moved from today to tomorrow leaves today's list, but enters
  // tomorrow's with the next load.
  const moved = ({ id }: PlanTask, to: Reschedule) =>
    loads.edit(id, (task) => ({ ...task, ...to, overdue: false }))

  const choicesOf = (task: PlanTask) => postponeChoices(task, now())

  /** Computes the choice again, as its time may have passed since the menu was opened. */
  async function postpone(task: PlanTask, key: string) {
    // The key may no longer match: a menu opened at 19:00 offers 'tonight', but after 20:00 that
    // choice is gone and no request is sent.
    const choice = choicesOf(task).find((each) => each.key === key)
    if (!choice) return toast.warning('这个档位已经过时了，请重新选一个')
    const isSame = samePerson(who)
    state.postponing = task.id
    const response = await plans.reschedule(task.id, choice.body)
    // Cleared before the check of the user, or the row would stay marked as busy when the answer
    // is dropped.
    state.postponing = null
    if (!isSame()) return
    if (!response.ok) return toast.error(failureReason(response, '推迟没成功', task.title))
    moved(task, choice.body)
    onPostponed()
    toast.success(`已推迟到${choice.when}`)
    if (state.opened?.id === task.id) close()
  }

  // Asks first and deletes from within the dialog. `run` resolves to a text if the deletion
  // failed, and to null if there is nothing to report.
  const remove = (task: PlanTask) =>
    ask({
      title: '删除日程',
      text: `确定删除「${task.title}」？删除后不能恢复。`,
      note: `计划日 ${task.plan_date} ${timeRange(task)}；整条日程删除，关联工单不受影响。`,
      yes: '确定删除',
      danger: true,
      async run() {
        const isSame = samePerson(who)
        const failure = await deleteFailureText(
          await plans.deleteTask(task.id),
          (why) => `删除没成功（${appFailureText(why)}）`,
          () => loads.isListed(task),
        )
        // After a change of user, neither the result nor a failure is of use, so null is returned
        // and the lists aren't touched.
        if (!isSame()) return null
        if (failure) return failure
        // Returning null from the change removes the item from today, tomorrow, the week and the
        // overdue list at once.
        loads.edit(task.id, () => null)
        toast.success('已删除这条日程')
        if (state.opened?.id === task.id) close()
        return null
      },
    })

  // Picks the lane in which an opened item is shown. Overdue comes first, so an overdue item of
  // today goes to 'late', not to 'today'. Other dates fall back to 'week', even one months ago,
  // such as an item of 2024-12-01 without the mark.
  function laneOf({ id, overdue: isLate, plan_date }: PlanTask): Lane {
    const { week: ofWeek } = lists
    if (isLate) return ofWeek.some((task) => task.id === id) ? 'late' : 'yearLate'
    if (plan_date === loads.day.value) return 'today'
    return plan_date === addDays(loads.day.value, 1) ? 'tomorrow' : 'week'
  }

  /** Opens the plan item that the address names; null selects the lane with overdue items. */
  async function focus(id: number | null) {
    // Takes a turn even for null, so a link to the overdue lanes also cancels a search started by
    // an earlier link.
    const turn = opening.next()
    if (id === null) {
      const isLate = lists.week.some((task) => task.overdue)
      // Prefers this week's overdue items, then the past year. 'late' is also chosen if the past
      // year loaded with no items; if it has no data, the comparison is with undefined and
      // 'yearLate' is chosen.
      state.lane = isLate || overdue.state.data?.length === 0 ? 'late' : 'yearLate'
      return
    }
    const known = [...lists.today, ...lists.tomorrow, ...lists.week]
    // Items in the loaded lists need no request. Otherwise the search gives the item, null if it
    // wasn't found, or a text if a request failed.
    const task = known.find((each) => each.id === id) ?? (await loads.find(id))
    // Must come before the toasts, or a search that was overtaken would still report its failure.
    if (!opening.isCurrent(turn)) return
    if (task === null) return toast.info('这条日程不在近一年里，或已经删掉了')
    if (typeof task === 'string') return toast.error(`这条日程没取到（${task}）`)
    state.lane = laneOf(task)
    open(task)
  }

  // Recomputed when the lane or a list changes, so an edited item changes or leaves the view
  // without further steps.
  const rows = computed(() => laneTasks(state.lane, lists))
  const todayPending = computed(() =>
    laneTasks('today', lists).filter(({ status }) => status === 'pending'),
  )

  // `reactive` unwraps the computed values, so callers read `model.rows` without `.value`.
  return reactive({
    loads,
    day: loads.day,
    state,
    lists,
    rows,
    /** The load of the lane that is shown. */
    load: computed(() => loadOf[state.lane]),
    loadOf,
    readOnly,
    role,
    todayPending,
    done: computed(() => lists.today.filter(({ status }) => status === 'completed').length),
    late: computed(() => laneTasks('late', lists)),
    goals: computed(() => (goals.state.data ?? []).filter(({ status }) => status !== 'abandoned')),
    open,
    close,
    focus,
    remove,
    postponeChoices: choicesOf,
    postpone,
    moved,
    // A cancelled item isn't 'completed', so toggling it marks it as done; `reopen` is what brings
    // it back to pending.
    toggleDone: (task: PlanTask) =>
      task.status === 'completed'
        ? setStatus(task, 'pending', '已改回待办')
        : setStatus(task, 'completed', '已完成'),
    cancel: (task: PlanTask) => setStatus(task, 'cancelled', '已取消'),
    reopen: (task: PlanTask) => setStatus(task, 'pending', '已重新打开'),
    // Exports the rows of the shown lane and passes the state of its load along, so a list that is
    // still loading or has failed gives a message about that, not about an empty period.
    exportRows: () =>
      saveRows<PlanTask>(deps, {
        name: `日程_${loads.day.value}`,
        rows: rows.value,
        columns: [
          ['时间段', () => LANES[state.lane]],
          ['时间', (task) => dayPrefix(state.lane, task) + timeRange(task)],
          ['日程', ({ title }) => title],
          ['说明', ({ description }) => description],
          ['分类', ({ category }) => categoryText(category)],
          ['优先级', ({ priority }) => priorityText(priority)],
          ['负责人', ownerOf],
          ['状态', planStatusText],
        ],
        failureText: loadOf[state.lane].state.text,
        emptyText: emptyReason(loadOf[state.lane].state, '这一段时间还没有可导出的日程'),
        done: (count) => `已导出 ${count} 项日程`,
      }),
  })
}
export type Schedule = ReturnType<typeof createSchedule>
