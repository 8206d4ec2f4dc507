/** The user's goals with their progress and milestones. */
import { computed, reactive, shallowReactive, shallowRef } from 'vue'
import { shanghaiDate } from '../../../../core/tools/days'
import { DASH } from '../../../../core/tools/numbers'
import { num, obj } from '../../../../core/tools/readers'
import { createLoad, emptyReason } from '../../../base/model_kit/load'
import { loaded, readResponse } from '../../../base/model_kit/load_result'
import { mapLimit } from '../../../base/model_kit/map_limit'
import { saveRows } from '../../../base/model_kit/save_rows'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { deleteFailureText } from '../../../base/requests/delete_failure'
import { appFailureText } from '../../../base/requests/status_text'
import { isReadOnly } from '../../../base/roles'
import { samePerson } from '../../../base/same_person'
import type { Question } from '../../../kit/dialogs/confirm'
import { goalsOf } from '../records/goal'
import type { Goal } from '../records/goal'
import type { PlanApi } from '../shared/plan_api'
import { goalRows, isDone, milestonesOf, slowest } from './goal_steps'
import type { GoalSteps, Milestone } from './goal_steps'
import { createStepWrites, stepDrafts } from './step_writes'
import type { StepWritesDeps } from './step_writes'

/**
 * Milestones take one request per goal, so 20 goals mean 20 requests after the list itself. This
 * is the limit given to `mapLimit` for them.
 */
const CONCURRENCY = 6

export const stepText = (step: Milestone) => (isDone(step) ? '已完成' : '未完成')

/** The milestones of these goals; null unless every goal's milestones have loaded. */
function stepsOf(entries: readonly GoalSteps[]) {
  // A single null makes the result null, because counts over the remaining goals would look
  // complete but be too low. No goals at all give an empty list, not null.
  const lists = entries.map(({ steps }) => steps)
  return lists.includes(null) ? null : lists.flatMap((list) => list ?? [])
}

export interface GoalsDeps extends ScreenDeps {
  /**
   * Includes the requests that `createStepWrites` needs, since these dependencies are passed on to
   * it.
   */
  readonly plans: Pick<PlanApi, 'goals' | 'goal' | 'goalStats' | 'deleteGoal'> &
    StepWritesDeps['plans']
  readonly ask: (question: Question) => Promise<boolean>
}

export function createGoals(deps: GoalsDeps) {
  const { plans, person, now, toast, who, ask } = deps
  // Holds ids rather than goals, so that `chosen` and `opened` look up the latest data after a
  // reload or a change.
  const state = shallowReactive({
    /** The id of the goal selected in the side list; null for all goals. */
    selected: null as number | null,
    /** The id of the goal in the drawer. */
    opened: null as number | null,
  })
  const readOnly = computed(() => isReadOnly(person()))
  // Set again by each load of the goals, so a screen left open past midnight gets the new date
  // with its next reload.
  const day = shallowRef(shanghaiDate(0, now()))

  // Loads in two stages: the list of goals first, then the milestones of each goal. The goals are
  // shown in between, and a goal whose milestones fail doesn't fail the whole load.
  const goals = createLoad<readonly GoalSteps[]>({
    async ask(_, { previous, show }) {
      day.value = shanghaiDate(0, now())
      const response = readResponse(
        await plans.goals(),
        goalsOf,
        (why) => `目标：${appFailureText(why)}`,
      )
      // Without the list there are no ids to ask milestones for, so the failure is passed on at
      // once.
      if (response.data === null) return { ...response, data: null }
      const before = (previous ?? []) as readonly GoalSteps[]
      // Carries over the milestones from the previous load by goal id. They stay visible during a
      // reload and remain if a goal's request fails; a new goal starts with null.
      const known = response.data.map((goal) => ({
        goal,
        steps: before.find((each) => each.goal.id === goal.id)?.steps ?? null,
      }))
      show(known)
      let missing = ''
      const withSteps = await mapLimit(known, CONCURRENCY, async (entry) => {
        const { data, text } = readResponse(await plans.goal(entry.goal.id), milestonesOf)
        if (data) return { ...entry, steps: data }
        // Keeps the first failure text, so three failed goals give one message instead of three.
        missing ||= `里程碑：${text}`
        return entry
      })
      // An empty `missing` means that every goal's milestones arrived.
      return loaded(withSteps, missing)
    },
  })
  const average = createLoad({
    ask: async () =>
      readResponse(
        await plans.goalStats(),
        (response) => ({ progress: num(obj(response)?.avg_progress) }),
        (why) => `目标统计：${appFailureText(why)}`,
      ),
  })

  const all = computed(() => goals.state.data ?? [])
  // Falls back to null if the selected goal is no longer in the list, and `shown` then covers all
  // goals again.
  const chosen = computed(() => all.value.find(({ goal }) => goal.id === state.selected) ?? null)
  const shown = computed(() => (chosen.value ? [chosen.value] : all.value))
  // Null both before the goals have loaded and while any goal's milestones are unknown; `done` and
  // `open` pass that null on.
  const steps = computed(() => goals.state.data && stepsOf(goals.state.data))
  const done = computed(() => steps.value?.filter(isDone).length ?? null)
  const open = computed(() => steps.value && steps.value.length - (done.value ?? 0))
  // Null without goals even if the service sends an average, since there is nothing it would
  // describe.
  const averageText = computed(() => {
    const progress = average.state.data?.progress ?? null
    return progress === null || all.value.length === 0 ? null : `${progress}%`
  })

  // Tells three empty states apart: still loading, failed (no sentence) and loaded without goals.
  // Otherwise unknown numbers appear as a dash, and a goal is named if one is below 50 %: with 40
  // and 20 it is the one at 20.
  const summary = computed(() => {
    if (goals.state.data === null) return goals.state.kind === 'loading' ? '正在取目标。' : ''
    if (all.value.length === 0) return '还没有目标；点右上角新建目标，再拆成里程碑。'
    const last = slowest(all.value)
    const sum = `${all.value.length} 个目标平均进度 ${averageText.value ?? DASH}：里程碑已完成 ${done.value ?? DASH} 个、未完成 ${open.value ?? DASH} 个`
    return last
      ? `${sum}；「${last.title}」进度最慢，只有 ${last.progress}%。`
      : `${sum}；进度都在预计之内。`
  })

  const remove = ({ id, title }: Goal) =>
    ask({
      title: '删除目标',
      text: `确定删除「${title}」？里程碑会一起删除，删除后不能恢复。`,
      yes: '确定删除',
      danger: true,
      // Returns null when the dialog has nothing to report, or else the failure text.
      async run() {
        // Taken before the request, so that a change of user while it runs is noticed. The result
        // is then dropped without a message.
        const isSame = samePerson(who)
        // The last argument tells whether the goal may still exist. It reloads the goals and says
        // yes if that fails or the id is still listed.
        const failure = await deleteFailureText(
          await plans.deleteGoal(id),
          (why) => `目标没删除成（${appFailureText(why)}）`,
          async () => !(await goals.load()) || all.value.some(({ goal }) => goal.id === id),
        )
        if (!isSame()) return null
        if (failure) return failure
        // Removes the goal from the loaded list without waiting for a reload. The drawer and the
        // draft are keyed by its id and have to be cleared as well, or the draft would go on
        // counting as unsent text.
        goals.change((entries) => entries.filter(({ goal }) => goal.id !== id))
        if (state.opened === id) state.opened = null
        stepDrafts.delete(id)
        toast.success('目标已删除')
        return null
      },
    })

  // `reactive` unwraps the computed values, so users of the model read `model.done`, not
  // `model.done.value`.
  return reactive({
    goals,
    average,
    averageText,
    state,
    day,
    all,
    chosen,
    /** The chosen goal, or else all goals. */
    shown,
    rows: computed(() => goalRows(shown.value)),
    /** The milestones of all goals; null unless every goal's milestones have loaded. */
    steps,
    shownSteps: computed(() => stepsOf(shown.value)),
    done,
    open,
    summary,
    readOnly,
    /** The goal in the drawer with its latest data; null if none is open or it was deleted. */
    opened: computed(() => all.value.find(({ goal }) => goal.id === state.opened) ?? null),
    ...createStepWrites({ ...deps, readOnly: () => readOnly.value, goals }),
    show: (id: number) => void (state.opened = id),
    close: () => void (state.opened = null),
    remove,
    // Exports what `shown` covers, one row per milestone, completed ones included. A goal without
    // milestones adds no row.
    exportRows: () =>
      saveRows<{ readonly goal: Goal; readonly step: Milestone }>(deps, {
        name: `目标与里程碑_${shanghaiDate(0, now())}`,
        rows: shown.value.flatMap(({ goal, steps }) =>
          (steps ?? []).map((step) => ({ goal, step })),
        ),
        columns: [
          ['里程碑', ({ step }) => step.title],
          ['属于哪个目标', ({ goal }) => goal.title],
          ['负责人', () => '本人'],
          ['计划日', ({ step }) => step.target_date || '计划日未填'],
          ['状态', ({ step }) => stepText(step)],
        ],
        failureText: goals.state.text,
        emptyText: emptyReason({ data: steps.value, text: '' }, '这个范围里还没有可导出的里程碑'),
        done: (count) => `已导出 ${count} 个里程碑`,
      }),
  })
}
export type Goals = ReturnType<typeof createGoals>
