/** The delivery rules (who gets which reminders) and the table that shows them. */
import { groupBy } from '../../../../core/tools/group_by'
import { allEntries, nonBlank, bool, idOf, isOneOf, lookup } from '../../../../core/tools/readers'
import { from, shape } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'
import { ROLE_NAMES } from '../shared/people'

const isTargetType = isOneOf(['role', 'person'] as const)
const ruleOf = shape({
  id: idOf,
  source: from('source_code', nonBlank),
  category: nonBlank,
  company: from('company_id', nonBlank),
  targetType: (value) => (isTargetType(value) ? value : null),
  target: nonBlank,
  enabled: bool,
})
export type Rule = Accepted<typeof ruleOf>

/** Null if a single rule is malformed: an incomplete table would be misleading. */
export const rulesOf = (response: unknown): readonly Rule[] | null => allEntries(response, ruleOf)

export const isForAll = ({ company }: { readonly company: string }) => company === '*'

/** A role or person named in the rules. The table has a column for each receiver. */
export interface Receiver {
  readonly key: string
  readonly label: string
}
const receiverKey = ({ targetType, target }: Rule) => `${targetType}:${target}`
const receiverLabel = ({ targetType, target }: Rule) =>
  targetType === 'person' ? `指定人员 ${target}` : (lookup(ROLE_NAMES, target) ?? target)

/** The rules for one kind of reminder in one company, or in all companies. */
export interface RuleRow extends Pick<Rule, 'source' | 'category' | 'company'> {
  readonly key: string
  readonly rules: readonly Rule[]
}

/**
 * The rows and columns of the table for `company`: its own rules and those for all companies. If
 * `company` is empty, every rule is included.
 */
export function ruleTable(rules: readonly Rule[], company: string) {
  const shown = rules.filter((rule) => company === '' || rule.company === company || isForAll(rule))
  const rowKey = (rule: Rule) => JSON.stringify([rule.source, rule.category, rule.company])
  const rows = [...groupBy(shown, rowKey)].map(([key, own]): RuleRow => {
    const { source, category, company: id } = own[0]
    return { key, source, category, company: id, rules: own }
  })
  const receivers = [
    ...groupBy(
      rows.flatMap((row) => row.rules),
      receiverKey,
    ),
  ].map(([key, [first]]): Receiver => ({ key, label: receiverLabel(first) }))
  return { rows, receivers }
}

export type RuleState = '允许投递' | '规则已关闭' | '未配规则'

export function ruleState({ rules }: RuleRow, receiver: string): RuleState {
  const theirs = rules.filter((rule) => receiverKey(rule) === receiver)
  if (theirs.length === 0) return '未配规则'
  return theirs.some(({ enabled }) => enabled) ? '允许投递' : '规则已关闭'
}
