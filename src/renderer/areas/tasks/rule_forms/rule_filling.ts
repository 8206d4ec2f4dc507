import { computed, reactive, toValue } from 'vue'
import type { MaybeRefOrGetter } from 'vue'
import { createLoad } from '../../../base/model_kit/load'
import { readResponse } from '../../../base/model_kit/load_result'
import type { Refusal } from '../../../kit/dialogs/form'
import type { TodoApi } from '../shared/todo_api'
import {
  DIFFERENT_RULES,
  formBody,
  formsFailedText,
  missingFields,
  missingText,
  ruleChoice,
  ruleFormsOf,
  wholeValues,
} from './rule_forms'
import type { RuleFormValues } from './rule_forms'

/** The part of a form that the rules behind the work ask for. */
export interface RuleFields {
  rule: RuleFormValues
}

/**
 * Reads what has to be filled in for these rules while somebody handles their work. What a rule
 * wants to know can be mandatory, so nothing goes out before `isRead`.
 */
export function createRuleFilling(
  todos: Pick<TodoApi, 'ruleForms'>,
  rules: MaybeRefOrGetter<readonly string[]>,
) {
  const forms = createLoad({
    ask: async () => readResponse(await todos.ruleForms(), ruleFormsOf, ({ error }) => error ?? ''),
  })
  const choice = computed(() => ruleChoice(forms.state.data ?? {}, toValue(rules)))
  const form = computed(() => (choice.value.kind === 'form' ? choice.value.form : null))
  const fields = computed(() => form.value?.fields ?? [])

  const filling = reactive({
    form,
    isRead: computed(() => forms.state.data !== null || forms.state.kind === 'failed'),
    /** Why the forms aren't there; empty when they are. */
    failure: computed(() =>
      forms.state.kind === 'failed' ? formsFailedText(forms.state.text) : '',
    ),
    isReading: computed(() => forms.state.busy),
    conflict: computed(() => (choice.value.kind === 'conflict' ? DIFFERENT_RULES : '')),
  })

  return Object.assign(filling, {
    read: forms.load,
    /** What is still missing, if anything. */
    refusal({ rule }: RuleFields): Refusal<RuleFields> | null {
      const missing = missingFields(fields.value, wholeValues(fields.value, rule))
      return missing.length === 0
        ? null
        : {
            text: missingText(missing.map(({ label }) => label)),
            fields: missing.map(({ key }) => `rule.${key}` as const),
          }
    },
    /** Goes into the request of whoever handles the work. */
    body: ({ rule }: RuleFields) =>
      form.value ? { form_values: formBody(fields.value, wholeValues(fields.value, rule)) } : {},
  })
}
export type RuleFilling = ReturnType<typeof createRuleFilling>
