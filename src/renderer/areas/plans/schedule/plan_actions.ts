/*
 * Builds the actions offered for a plan item from the schedule model and the item itself. Each
 * action only describes itself and hands the work to the model when it is run. While the user
 * views as somebody else, the actions that change an item carry a reason for being disabled, and
 * opening the details stays possible.
 */
import type { RowAction } from '../../../kit/table/row_action'
import type { PlanTask } from '../shared/plan_task'
import type { Schedule } from './schedule_model'

const READ_ONLY = '当前是切换身份查看，不能'

export const isDone = ({ status }: Pick<PlanTask, 'status'>) => status === 'completed'

const doneAction = (model: Schedule, task: PlanTask): RowAction => ({
  key: 'done',
  label: isDone(task) ? '改回待办' : '完成',
  disabledReason: model.readOnly ? `${READ_ONLY}改状态` : null,
  run: () => model.toggleDone(task),
})

/** The menu to postpone an item; each choice shows the new time. */
export const postponeAction = (model: Schedule, task: PlanTask): RowAction => ({
  key: 'postpone',
  label: '推迟',
  disabledReason: model.readOnly
    ? `${READ_ONLY}推迟`
    : model.state.postponing === task.id
      ? '正在推迟，请稍候'
      : null,
  /** Computed when the menu opens, as the row may have been rendered hours ago. */
  get choices() {
    // Being a getter, this is evaluated on each read; copying the action with a spread would fix
    // the times at that moment.
    return model.postponeChoices(task).map(({ key, label, when }) => ({
      key,
      label: `${label} · ${when}`,
      run: () => model.postpone(task, key),
    }))
  },
})

const openAction = (model: Schedule, task: PlanTask): RowAction => ({
  key: 'open',
  label: '详情',
  opens: true,
  run: () => model.open(task),
})

/**
 * Only pending items can be postponed; for others the action is left out, not disabled.
 */
export const rowActions = (model: Schedule, task: PlanTask): RowAction[] => [
  doneAction(model, task),
  ...(task.status === 'pending' ? [postponeAction(model, task)] : []),
  openAction(model, task),
]
