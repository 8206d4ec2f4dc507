/** Completes, reopens, adds and deletes milestones. */
import { shallowReactive } from 'vue'
import { registerUnsentText } from '../../../base/leave_guards'
import type { Load } from '../../../base/model_kit/load'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { deleteFailureText } from '../../../base/requests/delete_failure'
import { writeFailureText } from '../../../base/requests/write_failure'
import { registerReset } from '../../../base/resets'
import { samePerson } from '../../../base/same_person'
import type { Goal } from '../records/goal'
import { planFailureText } from '../records/plan_texts'
import type { PlanApi } from '../shared/plan_api'
import { isDone, milestonesOf } from './goal_steps'
import type { GoalSteps, Milestone } from './goal_steps'

export interface StepWritesDeps extends Pick<ScreenDeps, 'toast' | 'who'> {
  readonly plans: Pick<PlanApi, 'goal' | 'addMilestone' | 'setMilestoneStatus' | 'deleteMilestone'>
  /**
   * A function, so that each write checks the current state instead of the one at creation.
   */
  readonly readOnly: () => boolean
  /** The loaded goals. A milestone's new status or deletion is applied there before the reload. */
  readonly goals: Pick<Load<readonly GoalSteps[]>, 'change'>
}

/** A new milestone that is being typed. */
const newDraft = () => shallowReactive({ title: '', date: '', busy: false, problem: '' })
export type StepDraft = ReturnType<typeof newDraft>

/** The draft of each goal, by the goal's id. Kept while its drawer or the screen is closed. */
export const stepDrafts = shallowReactive(new Map<number, StepDraft>())
registerReset(() => stepDrafts.clear())
// Just the titles count: a draft with only a date, or with only spaces as its title, doesn't count
// as unsent text.
registerUnsentText('写了一半的里程碑', () =>
  [...stepDrafts.values()].some(({ title }) => title.trim() !== ''),
)

/**
 * The writes share one order: stop if read-only, remember the user, send the request, drop the
 * result if the user has changed, then report the failure or apply the success. The loaded goals
 * are changed only after the service has accepted, so nothing has to be rolled back.
 */
export function createStepWrites({ plans, readOnly, goals, toast, who }: StepWritesDeps) {
  // Replaces the goal's entry with a changed copy. Milestones that haven't loaded stay null; a
  // list made up here would pass for the complete one.
  const edit = (goal: number, change: (steps: readonly Milestone[]) => readonly Milestone[]) =>
    goals.change((entries) =>
      entries.map((each) =>
        each.goal.id === goal && each.steps ? { ...each, steps: change(each.steps) } : each,
      ),
    )

  async function toggle({ id: goal }: Goal, step: Milestone) {
    if (readOnly()) return
    const isSame = samePerson(who)
    // Decided from the milestone that was passed in: 'completed' becomes 'pending', and any other
    // status becomes 'completed'.
    const status = isDone(step) ? 'pending' : 'completed'
    const response = await plans.setMilestoneStatus(goal, step.id, status)
    if (!isSame()) return
    if (!response.ok)
      return toast.error(
        writeFailureText(response, `状态没改成（${planFailureText(response)}）`, step.title),
      )
    edit(goal, (steps) => steps.map((each) => (each.id === step.id ? { ...each, status } : each)))
    toast.success(status === 'completed' ? '已标完成' : '已取消完成')
  }

  async function removeStep({ id: goal }: Goal, { id }: Milestone) {
    if (readOnly()) return
    const isSame = samePerson(who)
    // The last argument tells whether the milestone may still exist. It reads the goal again and
    // says yes if that request fails or the id is still among its milestones.
    const failure = await deleteFailureText(
      await plans.deleteMilestone(goal, id),
      (why) => `删除没成功（${planFailureText(why)}）`,
      async () => {
        const { ok, data } = await plans.goal(goal)
        return !ok || milestonesOf(data).some((step) => step.id === id)
      },
    )
    if (!isSame()) return
    if (failure) return toast.error(failure)
    edit(goal, (steps) => steps.filter((each) => each.id !== id))
    toast.success('里程碑已删除')
  }

  // Creates and stores the draft on first use, so merely showing a goal's form adds an empty one.
  // Later calls return the same object, which is how typed text is found again.
  function draftOf({ id }: Goal): StepDraft {
    const draft = stepDrafts.get(id) ?? newDraft()
    stepDrafts.set(id, draft)
    return draft
  }

  async function addStep(goal: Goal) {
    const draft = draftOf(goal)
    // The trimmed title is kept to compare with the draft after the request, when the user may
    // have typed something else.
    const title = draft.title.trim()
    // `busy` stops a second click from adding the same milestone twice while the first request is
    // running.
    if (draft.busy || readOnly()) return
    if (title === '') return void (draft.problem = '请填写里程碑标题')
    const isSame = samePerson(who)
    Object.assign(draft, { busy: true, problem: '' })
    const response = await plans.addMilestone(goal.id, { title, target_date: draft.date || null })
    // Comes before the check for a changed user, because the early return there would otherwise
    // leave the draft locked.
    draft.busy = false
    if (!isSame()) return
    if (!response.ok)
      return void (draft.problem = writeFailureText(
        response,
        `里程碑没添加成（${planFailureText(response)}）`,
      ))
    // Keeps the draft if the user is already typing the next milestone.
    if (draft.title.trim() === title) Object.assign(draft, { title: '', date: '' })
    toast.success('里程碑已添加')
  }

  return Object.freeze({ toggle, removeStep, draftOf, addStep })
}
