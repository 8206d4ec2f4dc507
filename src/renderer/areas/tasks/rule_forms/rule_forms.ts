/** Some rules ask whoever handles their work to fill in a small form of their own. */
import { isObj, validEntries, num, obj, lookup, str } from '../../../../core/tools/readers'
import { text } from '../../../../core/tools/shapes'
import type { CardRow } from '../shared/card_rows'

export interface RuleField {
  readonly key: string
  readonly label: string
  /** single, multi, bool or date; anything else is free text. */
  readonly type: string
  /** As the service sent them: plain values, or records of value and label. */
  readonly options: readonly unknown[]
  readonly maxLen: number | null
  readonly required: boolean
  /** Required while another field holds exactly this value. */
  readonly requiredWhen: { readonly key: string; readonly value: unknown } | null
}

export interface RuleForm {
  readonly title: string
  readonly fields: readonly RuleField[]
}

/** By rule. */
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

/** A form whose fields are no list counts as none. */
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

/** What was entered, and empty values where nobody has touched anything yet. */
export const wholeValues = (fields: readonly RuleField[], values: RuleFormValues) => ({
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

/** The fields that have to be filled now. */
export function requiredKeys(fields: readonly RuleField[], values: RuleFormValues) {
  const whole = wholeValues(fields, values)
  const asked = fields.filter(
    ({ required, requiredWhen }) =>
      required || (requiredWhen !== null && lookup(whole, requiredWhen.key) === requiredWhen.value),
  )
  return new Set(asked.map(({ key }) => key))
}

/** Those of them that aren't filled. */
export function missingFields(fields: readonly RuleField[], values: RuleFormValues) {
  const required = requiredKeys(fields, values)
  return fields.filter(({ key, type }) => required.has(key) && isMissing(type, lookup(values, key)))
}

export const missingLabels = (fields: readonly RuleField[], values: RuleFormValues): string[] =>
  missingFields(fields, values).map(({ label }) => label)

export const formBody = (fields: readonly RuleField[], values: RuleFormValues): RuleFormValues =>
  Object.fromEntries(fields.map(({ key }) => [key, lookup(values, key)]))

/** The form that answers these rules: one, none, or a conflict when they ask for different things. */
export type RuleChoice =
  | { readonly kind: 'none' }
  | { readonly kind: 'conflict' }
  | { readonly kind: 'form'; readonly rule: string; readonly form: RuleForm }

export function ruleChoice(forms: RuleForms, rules: readonly string[]): RuleChoice {
  const [rule, ...others] = new Set(rules)
  const isAsked = (each: string) => fieldsFor(forms, each).length > 0
  if (rule === undefined || ![rule, ...others].some(isAsked)) return { kind: 'none' }
  const form = lookup(forms, rule)
  return others.length === 0 && form ? { kind: 'form', rule, form } : { kind: 'conflict' }
}

/** Rows of older tasks name their rule in a column. */
export const ruleOfRow = ({ ruleId, columns }: Pick<CardRow, 'ruleId' | 'columns'>): string =>
  ruleId || text(lookup(columns, '规则'))

export const DIFFERENT_RULES = '不同规则的行请分开办理'
export const formsFailedText = (error: string | null) =>
  `回填表定义没取到：${error || '返回内容格式不正确'}`
export const missingText = (labels: readonly string[]) => `请补齐：${labels.join('、')}`
