/** Recurring tasks, and the groups in which they are listed. */
import { nextRun } from '../../../../core/recurrence'
import type { Moment } from '../../../../core/recurrence'
import { addDays, weekdayName } from '../../../../core/tools/days'
import { validEntries, obj } from '../../../../core/tools/readers'
import { shape, text } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'
import { planId } from '../shared/plan_task'
import { ruleText } from './rule_texts'

const ruleOf = shape(
  { id: planId },
  { title: text, description: text, cron_expr: text, status: text },
)
export type Rule = Accepted<typeof ruleOf>

export const rulesOf = (response: unknown): Rule[] => validEntries(obj(response)?.items, ruleOf)

/**
 * The one test of whether a rule is in force; the labels, counts, groups and `toggle` all rely on
 * it.
 */
export const isActive = ({ status }: Pick<Rule, 'status'>) => status === 'active'

/** A recurring task with its rule in words and its next run. */
export interface RuleRow extends Rule {
  readonly cycle: string
  /**
   * Null if `nextRun` finds no date, as for `0 9 30 2 *`.
   */
  readonly next: Moment | null
}

export const ruleRow = (rule: Rule, now: Moment): RuleRow => ({
  ...rule,
  cycle: ruleText(rule.cron_expr),
  next: nextRun(rule.cron_expr, now),
})

export const NO_NEXT = '规则看不出下次执行日'
/**
 * The form's preview uses the same `NO_NEXT`, so both places word a missing date alike.
 */
export const nextText = (next: Moment | null) => (next ? `${next.date} ${next.time}` : NO_NEXT)

/** 今天, 明天 or the day of the week. */
export function dayWord(day: string, today: string): string {
  // From Monday 2026-03-02, the 3rd is 明天 and the 8th is 周日. A date weeks away also gets just its
  // weekday, so show the date beside it.
  if (day === today) return '今天'
  return day === addDays(today, 1) ? '明天' : `周${weekdayName(day)}`
}

export const GROUPS = Object.freeze({
  all: '全部重复任务',
  daily: '每天',
  weekly: '每周',
  monthly: '每月',
  paused: '已暂停',
})
export type Group = keyof typeof GROUPS

/**
 * These are the opening words of the texts made by `ruleText`; reword them there and the groups
 * here come out empty. Rules shown as 自定义规则 match none of them and are listed only under all or
 * paused.
 */
const CYCLES: Readonly<Partial<Record<Group, readonly string[]>>> = {
  daily: ['每天'],
  weekly: ['每周', '工作日'],
  monthly: ['每月'],
}

export function groupRules(group: Group, rows: readonly RuleRow[]): readonly RuleRow[] {
  if (group === 'all') return rows
  if (group === 'paused') return rows.filter((row) => !isActive(row))
  // Paused rules are left out of the cycle groups, even if their cycle matches.
  return rows.filter(
    (row) => isActive(row) && CYCLES[group]?.some((cycle) => row.cycle.startsWith(cycle)),
  )
}
