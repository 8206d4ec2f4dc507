/**
 * The forms for a new goal and for the progress of a goal. A new form is created each time its
 * dialog opens.
 */
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { writeFailureText } from '../../../base/requests/write_failure'
import { createForm } from '../../../kit/dialogs/form'
import type { Refusal } from '../../../kit/dialogs/form'
import type { Goal } from '../records/goal'
import { planFailureText } from '../records/plan_texts'
import type { PlanApi } from '../shared/plan_api'

export interface GoalFormDeps extends Pick<ScreenDeps, 'toast' | 'who'> {
  readonly plans: Pick<PlanApi, 'createGoal' | 'updateGoal'>
}

/**
 * The fields as typed; `date` is the target date and stays empty for a goal without one.
 */
export interface NewGoal {
  title: string
  category: string
  priority: string
  date: string
  description: string
}

export const createGoalForm = ({ plans, toast, who }: GoalFormDeps) =>
  createForm<NewGoal>(
    { title: '', category: 'work', priority: 'medium', date: '', description: '' },
    {
      who,
      toast,
      // Takes `date` out of the fields, so that the request carries it only as `target_date`.
      async save({ date, ...fields }): Promise<string | Refusal<NewGoal> | null> {
        const title = fields.title.trim()
        if (title === '') return { text: '请填写目标标题', fields: ['title'] }
        // `title` follows the spread and so replaces the typed text with the trimmed one. An empty
        // date is sent as null.
        const response = await plans.createGoal({ ...fields, title, target_date: date || null })
        return response.ok
          ? null
          : writeFailureText(response, `目标没添加成（${planFailureText(response)}）`)
      },
      done: () => toast.success('目标已添加'),
    },
  )
export type GoalForm = ReturnType<typeof createGoalForm>

export interface GoalProgress {
  /** In percent, as typed. */
  progress: string
  /**
   * Starts as the goal's current status, so an unchanged choice is sent back as it was.
   */
  status: string
  date: string
}

/**
 * Creates the form for a goal's progress, status and target date, filled with the current values.
 * Clearing the date removes it, as null is sent.
 */
export function createProgressForm(goal: Goal, { plans, toast, who }: GoalFormDeps) {
  const form = createForm<GoalProgress>(
    { progress: String(goal.progress), status: goal.status, date: goal.target_date ?? '' },
    {
      who,
      toast,
      async save({
        progress: typed,
        status,
        date,
      }): Promise<string | Refusal<GoalProgress> | null> {
        const progress = Number(typed)
        // Text such as '80%' becomes NaN, which isn't an integer, so this check refuses it along
        // with 45.5, -1 and 101.
        if (!Number.isInteger(progress) || progress < 0 || progress > 100)
          return { text: '进度只能是 0 到 100 的整数', fields: ['progress'] }
        // At 100 % the service marks the goal as completed, unless the request contains a status.
        const isCompleted = progress === 100 && status === 'active'
        // At 100 with status 'active' no status is sent, so the service can complete the goal. At
        // 80, or at 100 with another status, the chosen status is sent.
        const response = await plans.updateGoal(goal.id, {
          progress,
          ...(!isCompleted && { status }),
          target_date: date || null,
        })
        return response.ok
          ? null
          : writeFailureText(response, `目标没保存成（${planFailureText(response)}）`)
      },
      done: () => toast.success('目标已更新'),
    },
  )
  return Object.freeze({ goal, form })
}
export type ProgressForm = ReturnType<typeof createProgressForm>
