import { shallowReactive } from 'vue'
import { registerUnsentText } from '../../base/leave_guards'

export interface FailedForm {
  /** The form's title and what it is about. */
  readonly name: string
  readonly problem: string
  /** Opens the form again as it was. */
  readonly reopen: () => void
  readonly discard: () => void
}

/** Forms that were closed while they were being saved, and whose saving failed, by their keys. */
export const failedForms = shallowReactive(new Map<number, FailedForm>())
registerUnsentText('没保存成的表单', () => failedForms.size > 0)
