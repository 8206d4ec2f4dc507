/** The form for a new recurring task. A new form is created each time the dialog opens. */
import { nextRun } from '../../../../core/recurrence'
import { shanghaiNow } from '../../../../core/tools/days'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { writeFailureText } from '../../../base/requests/write_failure'
import { createForm } from '../../../kit/dialogs/form'
import type { Refusal } from '../../../kit/dialogs/form'
import { planFailureText } from '../records/plan_texts'
import type { PlanApi } from '../shared/plan_api'
import { dayWord, NO_NEXT } from './recurring_rules'
import { buildRule, numbersOf, ruleText } from './rule_texts'
import type { RuleChoice } from './rule_texts'

/**
 * Restates the three fields of `RuleChoice` without `readonly`, so that the form can write to them
 * while its fields still fit `buildRule`.
 */
export interface NewRule extends RuleChoice {
  title: string
  repeat: RuleChoice['repeat']
  time: string
  extra: string
  priority: string
  category: string
}

export interface RuleFormDeps extends Pick<ScreenDeps, 'toast' | 'who' | 'now'> {
  readonly plans: Pick<PlanApi, 'createRecurring'>
}

/**
 * `buildRule` accepts both 0 and 7 for Sunday. The weekday buttons need a single number, so
 * `weekdays` turns 0 into 7.
 */
const SUNDAY = 7

export function createRuleForm({ plans, toast, who, now }: RuleFormDeps) {
  const form = createForm<NewRule>(
    { title: '', repeat: 'daily', time: '09:00', extra: '', priority: 'medium', category: '' },
    {
      who,
      toast,
      // Null means saved, a plain text is a failed request, and a `Refusal` names the field to
      // correct.
      async save(fields): Promise<string | Refusal<NewRule> | null> {
        const title = fields.title.trim()
        if (title === '') return { text: '请填写任务标题', fields: ['title'] }
        const built = buildRule(fields)
        // `built.field` is `time` or `extra`, both of which are also names of form fields, so the
        // refusal lands on the right one.
        if (built.rule === null) return { text: built.text, fields: [built.field] }
        const category = fields.category.trim()
        // A blank category has been trimmed to an empty string; spreading that adds no property,
        // so the request has no `category` at all.
        const response = await plans.createRecurring({
          title,
          priority: fields.priority,
          cron_expr: built.rule,
          ...(category && { category }),
        })
        return response.ok
          ? null
          : writeFailureText(response, `重复任务没添加成（${planFailureText(response)}）`)
      },
      done: () => toast.success('已添加，今天的钟点还没过就展开今天和明天，过了只展开明天'),
    },
  )
  const { fields } = form

  /** The weekdays typed into the field, from 1 for Monday to 7 for Sunday. */
  const weekdays = () => (numbersOf(fields.extra) ?? []).map((day) => day || SUNDAY)

  return Object.freeze({
    form,
    weekdays,
    // Rewrites the text field, which stays the only record of the chosen days. With `0,3` in it,
    // toggling 1 gives `1,3,7`. Text that can't be read counts as an empty list and is replaced by
    // the toggled day.
    toggleWeekday(day: number) {
      const listed = new Set(weekdays())
      // `delete` returns false if the day wasn't in the set, and only then is it added.
      if (!listed.delete(day)) listed.add(day)
      fields.extra = [...listed].sort((a, b) => a - b).join()
    },
    /** The rule in words with its next run; empty while the fields are invalid. */
    preview(): string {
      // Checks only the fields that make up the rule, so the preview also appears while the title
      // is empty.
      const { rule } = buildRule(fields)
      if (rule === null) return ''
      // The next run and the word 今天 or 明天 must start from the same moment, or they could disagree
      // around midnight.
      const moment = shanghaiNow(now())
      const next = nextRun(rule, moment)
      return next
        ? `${ruleText(rule)}，下次是 ${next.date}（${dayWord(next.date, moment.date)}）${next.time}`
        : `${ruleText(rule)}，${NO_NEXT}`
    },
  })
}
export type RuleForm = ReturnType<typeof createRuleForm>
