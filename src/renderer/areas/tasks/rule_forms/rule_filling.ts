import { computed, reactive, toValue } from 'vue'
import type { MaybeRefOrGetter } from 'vue'
import { createLoad } from '../../../base/model_kit/load'
import { readResponse } from '../../../base/model_kit/load_result'
import { textByStatus } from '../../../base/requests/status_text'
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
  completeValues,
} from './rule_forms'
import type { RuleFormValues } from './rule_forms'

const failureText = textByStatus({}, '', true)

/** Part of a dialog's fields: `rule` has the values entered in the form that a rule requires. */
export interface RuleFields {
  rule: RuleFormValues
}

/**
 * Loads the form that `rules` require when their tasks are handled, and checks its values. Wait for
 * `isRead` before sending a request, as the form can have required fields.
 */
export function createRuleFilling(
  todos: Pick<TodoApi, 'ruleForms'>,
  rules: MaybeRefOrGetter<readonly string[]>,
) {
  const forms = createLoad({
    ask: async () => readResponse(await todos.ruleForms(), ruleFormsOf, failureText),
  })
  const choice = computed(() => ruleChoice(forms.state.data ?? {}, toValue(rules)))
  const form = computed(() => (choice.value.kind === 'form' ? choice.value.form : null))
  const fields = computed(() => form.value?.fields ?? [])

  const filling = reactive({
    form,
    /** True once the forms have loaded, or have failed to load. */
    isRead: computed(() => forms.state.data !== null || forms.state.kind === 'failed'),
    /** Why the forms failed to load, else empty. */
    failure: computed(() =>
      forms.state.kind === 'failed' ? formsFailedText(forms.state.text) : '',
    ),
    isReading: computed(() => forms.state.busy),
    conflict: computed(() => (choice.value.kind === 'conflict' ? DIFFERENT_RULES : '')),
  })

  return Object.assign(filling, {
    read: forms.load,
    /** An error that names the required fields without a value; null if all are filled. */
    refusal({ rule }: RuleFields): Refusal<RuleFields> | null {
      const missing = missingFields(fields.value, completeValues(fields.value, rule))
      return missing.length === 0
        ? null
        : {
            text: missingText(missing.map(({ label }) => label)),
            fields: missing.map(({ key }) => `rule.${key}` as const),
          }
    },
    /** The part of the request body for the rule's form; empty if there is no form. */
    body: ({ rule }: RuleFields) =>
      form.value ? { form_values: formBody(fields.value, completeValues(fields.value, rule)) } : {},
  })
}
export type RuleFilling = ReturnType<typeof createRuleFilling>
