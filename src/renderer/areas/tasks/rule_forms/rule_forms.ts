/** Rule forms: the rule that created a task can require a small form when the task is handled. */
import { isObj, validEntries, num, obj, lookup, str } from '../../../../core/tools/readers'
import { text } from '../../../../core/tools/shapes'
import type { CardRow } from '../shared/card_rows'

export interface RuleField {
  readonly key: string
  readonly label: string
  /** single, multi, bool or date; anything else is free text. */
  readonly type: string
  /** As sent by the service: plain values, or records with value and label. */
  readonly options: readonly unknown[]
  readonly maxLen: number | null
  readonly required: boolean
  /** Makes the field required while another field has exactly this value. */
  readonly requiredWhen: { readonly key: string; readonly value: unknown } | null
}

export interface RuleForm {
  readonly title: string
  readonly fields: readonly RuleField[]
}

/** Forms by rule id. */
export type RuleForms = Readonly<Record<string, RuleForm>>
export type RuleFormValues = Readonly<Record<string, unknown>>

function fieldOf(raw: unknown): RuleField | null {
  const key = isObj(raw) ? str(raw.key) : null
  if (!isObj(raw) || key === null) return null
  const when = obj(raw.required_when)
  const other = str(when?.key)
  return {
    key,
    label: text(raw.label),
    type: text(raw.type),
    options: Array.isArray(raw.options) ? raw.options : [],
    maxLen: num(raw.max_len),
    required: raw.required === true,
    requiredWhen: other === null ? null : { key: other, value: when?.value },
  }
}

/** Leaves out malformed forms. Null if the whole response is malformed. */
export function ruleFormsOf(response: unknown): RuleForms | null {
  if (!isObj(response)) return null
  return Object.fromEntries(
    Object.entries(response).flatMap(([rule, raw]) => {
      const form = obj(raw)
      if (!form || !Array.isArray(form.fields)) return []
      return [[rule, { title: text(form.title), fields: validEntries(form.fields, fieldOf) }]]
    }),
  )
}

export const fieldsFor = (forms: RuleForms, rule: string): readonly RuleField[] =>
  lookup(forms, rule)?.fields ?? []

const emptyValue = (type: string) => (type === 'multi' ? [] : type === 'bool' ? false : '')

export const emptyValues = (fields: readonly RuleField[]): RuleFormValues =>
  Object.fromEntries(fields.map(({ key, type }) => [key, emptyValue(type)]))

/** The entered values, with empty values for untouched fields. */
export const completeValues = (fields: readonly RuleField[], values: RuleFormValues) => ({
  ...emptyValues(fields),
  ...values,
})

const isMissing = (type: string, value: unknown) => {
  if (type === 'bool') return typeof value !== 'boolean'
  if (value === undefined || value === null) return true
  return (
    (typeof value === 'string' && value.trim() === '') || (Array.isArray(value) && !value.length)
  )
}

/** The keys of the fields that are required, given the current values. */
export function requiredKeys(fields: readonly RuleField[], values: RuleFormValues) {
  const complete = completeValues(fields, values)
  const requiredFields = fields.filter(
    ({ required, requiredWhen }) =>
      required ||
      (requiredWhen !== null && lookup(complete, requiredWhen.key) === requiredWhen.value),
  )
  return new Set(requiredFields.map(({ key }) => key))
}

/** The required fields that have no value. */
export function missingFields(fields: readonly RuleField[], values: RuleFormValues) {
  const required = requiredKeys(fields, values)
  return fields.filter(({ key, type }) => required.has(key) && isMissing(type, lookup(values, key)))
}

export const missingLabels = (fields: readonly RuleField[], values: RuleFormValues): string[] =>
  missingFields(fields, values).map(({ label }) => label)

export const formBody = (fields: readonly RuleField[], values: RuleFormValues): RuleFormValues =>
  Object.fromEntries(fields.map(({ key }) => [key, lookup(values, key)]))

/**
 * The form for handling the selected rows. `conflict` means that the rows have different rules,
 * of which at least one has a form.
 */
export type RuleChoice =
  | { readonly kind: 'none' }
  | { readonly kind: 'conflict' }
  | { readonly kind: 'form'; readonly rule: string; readonly form: RuleForm }

export function ruleChoice(forms: RuleForms, rules: readonly string[]): RuleChoice {
  const [rule, ...others] = new Set(rules)
  const hasForm = (each: string) => fieldsFor(forms, each).length > 0
  if (rule === undefined || ![rule, ...others].some(hasForm)) return { kind: 'none' }
  const form = lookup(forms, rule)
  return others.length === 0 && form ? { kind: 'form', rule, form } : { kind: 'conflict' }
}

/** Returns the id of the row's rule: `ruleId`, or the value in the column 规则 if it is empty. */
export const ruleOfRow = ({ ruleId, columns }: Pick<CardRow, 'ruleId' | 'columns'>): string =>
  ruleId || text(lookup(columns, '规则'))

export const DIFFERENT_RULES = '不同规则的行请分开办理'
export const formsFailedText = (error: string | null) =>
  `回填表定义没取到：${error || '返回内容格式不正确'}`
export const missingText = (labels: readonly string[]) => `请补齐：${labels.join('、')}`
