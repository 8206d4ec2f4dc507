/*
 * Builds the state behind one opening of the action dialog: what the action is about, which fields
 * it asks for, and the form that sends the answer. The subject stays fixed, while `asked` follows
 * the entered fields and the rule forms, whose loading starts at once. Saving passes through
 * `save`, which refuses what can't be done, waits for the rule forms if rows are being handled,
 * checks the fields and only then sends the request. It returns a text or a refusal for a problem,
 * and null if there is none to show.
 */
import { computed } from 'vue'
import { shanghaiDate } from '../../../../../core/tools/days'
import { createLoad } from '../../../../base/models/load'
import { readAnswer } from '../../../../base/models/loaded'
import type { ScreenMeans } from '../../../../base/models/screen_means'
import { isReadOnly } from '../../../../base/roles'
import { createForm } from '../../../../kit/dialogs/form'
import type { Refusal } from '../../../../kit/dialogs/form'
import type { CardRow } from '../card_rows'
import { createColleagues } from '../colleagues'
import { JST_BOSS_CATEGORY } from '../product_follow'
import {
  DIFFERENT_RULES,
  formsFailedText,
  missingFields,
  missingText,
  ruleChoice,
  ruleFormsOf,
  ruleOfRow,
} from '../rule_forms'
import type { TodoTask } from '../task'
import { writeErrorText } from '../task_pages'
import type { TodoApi } from '../todo_api'
import { askedOf, startFields } from './action_fields'
import type { ActionFields, ActionSubject, TaskActionKind } from './action_fields'
import { stepOf } from './action_steps'
import type { ActionRequests } from './action_steps'
import { createRowShops } from './row_shops'

export interface TaskActionDeps extends Pick<ScreenMeans, 'person' | 'now' | 'toast' | 'who'> {
  readonly todos: ActionRequests & Pick<TodoApi, 'ruleForms' | 'assignees' | 'rowShops'>
  /** Something was done: the lists are out of date. */
  readonly done: () => void
}

export interface ActionMore {
  readonly rows?: readonly CardRow[]
  /** What the note begins with. */
  readonly prefill?: string
}

const TITLES: Readonly<Record<TaskActionKind, string>> = {
  claim: '接单',
  report: '回报进展',
  submit: '提交验收',
  block: '阻塞',
  drop: '申请不做',
  assign: '改派',
  approve: '批准，派给运营',
  reject: '退回重做',
  accept: '验收通过',
  resume: '继续处理',
  reopen: '重新打开',
  'sync-effective': '人工接管 · 确认来源已生效',
  'sync-rejected': '人工接管 · 判定来源没生效',
  handle: '填写这一行的办理结果',
}

const READ_ONLY = '当前是只读视角，不能办理'
const NOT_OFFERED = '这个动作还没接上'
const failureText = writeErrorText('办理没成功，请稍后再试')

/** After these the work goes on or waits for others, so the note is what counts. */
const REPORTS: readonly TaskActionKind[] = ['report', 'submit']
/**
 * These kinds ask for confirmation even when they concern a whole task. Once rows are given, every
 * kind asks, whether it is listed here or not.
 */
const ASKED: readonly TaskActionKind[] = [
  'claim',
  'resume',
  'reopen',
  'accept',
  'sync-effective',
  'sync-rejected',
]

/**
 * The title also goes into the confirmation question and the success toast, so handling a row of
 * the boss category ends with 已拍板 instead of the longer default.
 */
const titleOf = ({ kind, task }: ActionSubject) =>
  kind === 'handle' && task.card_category === JST_BOSS_CATEGORY ? '拍板' : TITLES[kind]

/** One opening of the dialog: an action on a task, or on some of its rows. */
export function createTaskAction(
  kind: TaskActionKind,
  task: TodoTask,
  { rows = [], prefill = '' }: ActionMore,
  { todos, person, now, toast, who, done }: TaskActionDeps,
) {
  const subject: ActionSubject = { kind, task, rows }
  const title = titleOf(subject)
  // Worked out once per opening, so the day shown and the day checked stay equal even if the
  // dialog is left open past midnight.
  const today = shanghaiDate(0, now())

  const people = createColleagues(todos, task.id)
  const shops = createRowShops(todos, task.id)
  const forms = createLoad({
    ask: async () => readAnswer(await todos.ruleForms(), ruleFormsOf, ({ error }) => error ?? ''),
  })
  // The promise is kept so that `save` can wait for this same load instead of asking again.
  const formsAsked = forms.load()

  // For other kinds the list stays empty even if rows are given, so the rules of those rows add no
  // fields.
  const rules = kind === 'handle' ? rows.map(ruleOfRow) : []
  const choice = computed(() => ruleChoice(forms.state.data ?? {}, rules))
  // `form` is declared further down. That works because a computed value runs its function only
  // when it is read; reading `asked` before `form` exists would throw.
  const asked = computed(() =>
    askedOf(subject, form.fields, choice.value.kind === 'form' ? choice.value.form : null),
  )

  async function save(
    fields: ActionFields,
    isSame: () => boolean,
  ): Promise<string | Refusal<ActionFields> | null> {
    const step = stepOf(subject)
    if (isReadOnly(person())) return READ_ONLY
    if (!step) return NOT_OFFERED
    // What a rule wants to know is mandatory, so nothing goes out before that is known.
    if (kind === 'handle') await formsAsked
    // The wait above takes time, so `isSame` is asked again here, before anything is sent. If it
    // no longer holds, the save ends without a request or a message.
    if (!isSame()) return null
    if (choice.value.kind === 'conflict') return DIFFERENT_RULES

    // `asked` is read after the wait, so the check sees the fields of the loaded rule form and not
    // those known when saving began.
    const { body, issue } = step.check({ ...subject, fields, asked: asked.value, today })
    if (issue) return { text: issue.message, fields: [issue.field as keyof ActionFields] }
    // Comes after the step's own check, so a problem found there is reported first. A missing rule
    // field with the key `size` is marked as `rule.size`, matching its place in the form's fields.
    const missing = missingFields(asked.value.rule?.fields ?? [], fields.rule)
    if (missing.length > 0)
      return {
        text: missingText(missing.map(({ label }) => label)),
        fields: missing.map(({ key }) => `rule.${key}` as const),
      }
    const answer = await step.send(todos, task.id, body)
    return answer.ok ? null : failureText(answer)
  }

  const form = createForm(startFields(subject, prefill), {
    save: (fields, { isSame }) => save(fields, isSame),
    done() {
      toast.success(`已${title}`)
      // This calls the function from the deps, not the method around it, as a shorthand method
      // doesn't bring its own name into scope.
      done()
    },
    toast,
    who,
  })

  return Object.freeze({
    ...subject,
    title,
    lead: REPORTS.includes(kind)
      ? '办完再交；动作会往时间线追加一条。'
      : '这一步会记到时间线，之后不能改。',
    question:
      rows.length > 0 || ASKED.includes(kind)
        ? `确认${title}这件任务？动作会往时间线追加一条，之后不能改。`
        : undefined,
    today,
    form,
    asked,
    people,
    shops,
    /** What is wrong with the forms that rules ask for. */
    formsProblem: computed(() => {
      // A failed load is reported before a conflict between rules; an empty text means that there
      // is no problem.
      if (forms.state.kind === 'failed') return formsFailedText(forms.state.text)
      return choice.value.kind === 'conflict' ? DIFFERENT_RULES : ''
    }),
    /** Why nothing can be done at all. */
    off: computed(() => (isReadOnly(person()) ? READ_ONLY : null)),
  })
}

export type TaskAction = ReturnType<typeof createTaskAction>
