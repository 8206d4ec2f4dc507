import { shallowReactive } from 'vue'
import { registerUnsentText } from '../../base/leave_guards'

export interface FailedForm {
  /** The form's title and subject. */
  readonly name: string
  readonly problem: string
  /** Opens the form again with everything that was typed. */
  readonly reopen: () => void
  readonly discard: () => void
}

/**
 * Forms that were closed while they were being saved, and whose saving then failed, by `Form.key`.
 * `failed_forms_notice` offers to open them again.
 */
export const failedForms = shallowReactive(new Map<number, FailedForm>())
registerUnsentText('没保存成的表单', () => failedForms.size > 0)
