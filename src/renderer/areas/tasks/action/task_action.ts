import { computed, reactive } from 'vue'
import { shanghaiDate } from '../../../../core/tools/days'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { writeFailureText } from '../../../base/requests/write_failure'
import { isReadOnly } from '../../../base/roles'
import { createForm } from '../../../kit/dialogs/form'
import type { Form, Refusal } from '../../../kit/dialogs/form'
import { createRuleFilling } from '../rule_forms/rule_filling'
import { ruleOfRow } from '../rule_forms/rule_forms'
import { createColleagues } from '../shared/colleagues'
import type { Task } from '../shared/task'
import { writeErrorText } from '../shared/task_pages'
import type { TodoApi } from '../shared/todo_api'
import { shownFieldsOf, startFields } from './action_fields'
import type { ActionFields, ActionSubject } from './action_fields'
import { ALL_HANDLED, createActionRows } from './action_rows'
import { stepOf } from './action_steps'
import type { ActionRequests } from './action_steps'
import { textsFor } from './action_texts'
import { createRowShops } from './row_shops'

export interface TaskActionDeps extends Pick<ScreenDeps, 'person' | 'now' | 'toast' | 'who'> {
  readonly todos: ActionRequests & Pick<TodoApi, 'ruleForms' | 'assignees' | 'rowShops'>
  /**
   * Called when this action has changed the task, or was refused because the task had changed, so
   * that the lists reload.
   */
  readonly done: () => void
}

export type ActionForm = Form<ActionFields>

const READ_ONLY = '当前是只读视角，不能办理'
const CONFLICT = 409
const failureText = writeErrorText('办理没成功，请稍后再试')

/** The model of the action dialog, created each time it opens for a task or some of its rows. */
export function createTaskAction(initial: ActionSubject, prefill: string, deps: TaskActionDeps) {
  const { todos, person, now, toast, who } = deps
  const { subject, isOver, notice, renew } = createActionRows(initial)
  const texts = computed(() => textsFor(subject))
  const ruleIds = computed(() => (subject.kind === 'handle' ? subject.rows.map(ruleOfRow) : []))
  const rules = createRuleFilling(todos, ruleIds)
  const rulesLoaded = rules.read()
  const shops = createRowShops(todos, subject.task.id)

  async function save(
    fields: ActionFields,
    isSame: () => boolean,
  ): Promise<string | Refusal<ActionFields> | null> {
    const step = stepOf(subject)
    if (isReadOnly(person())) return READ_ONLY
    if (!step) return '这个动作还没接上'
    // The rule that created a row can require a form with fields of its own, so wait for that form.
    if (subject.kind === 'handle') await rulesLoaded
    if (rules.conflict) return rules.conflict

    const entered = {
      ...subject,
      fields,
      shownFields: state.shownFields,
      today: shanghaiDate(0, now()),
    }
    const { body, issue } = step.check(entered)
    if (issue) return { text: issue.message, fields: issue.field ? [issue.field] : [] }
    const missing = rules.refusal(fields)
    if (missing) return missing
    if (!isSame()) return null
    const response = await step.send(todos, subject.task.id, { ...body, ...rules.body(fields) })
    if (response.status === CONFLICT) deps.done()
    return response.ok ? null : writeFailureText(response, failureText(response))
  }

  const form: ActionForm = createForm(startFields(subject, prefill), {
    save: (fields, { isSame }) => save(fields, isSame),
    done() {
      toast.success(texts.value.done)
      deps.done()
    },
    toast,
    who,
  })

  const state = reactive({
    shownFields: computed(() => shownFieldsOf(subject, form.fields, rules.form)),
    /**
     * True while the rule's form is loading. The note is hidden during that time, as the form may
     * replace it.
     */
    isWaiting: computed(() => ruleIds.value.some(Boolean) && !rules.isRead),
    notice,
    /** Why the action can't be confirmed; null if it can. */
    disabledReason: computed(() => {
      if (isReadOnly(person())) return READ_ONLY
      return isOver.value ? ALL_HANDLED : null
    }),
  })
  if (state.shownFields.product === 'boss') void shops.load()

  return Object.freeze({
    kind: subject.kind,
    task: subject.task,
    get texts() {
      return texts.value
    },
    form,
    state,
    rules,
    shops,
    colleagues: createColleagues(todos, subject.task.id),
    /** Updates the rows after the task was reloaded, and keeps what the user has entered. */
    renew(task: Task) {
      // The error message may be about rows that have just been removed.
      if (!form.state.busy && renew(task)) form.state.problem = ''
    },
  })
}

export type TaskAction = ReturnType<typeof createTaskAction>
