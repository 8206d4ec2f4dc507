import { onScopeDispose, shallowReactive } from 'vue'
import { registerUnsentText } from '../../base/leave_guards'

export interface OpenForm {
  readonly isOpen: () => boolean
  /** Whether closing the form would lose the user's input. */
  readonly isUnsaved: () => boolean
  /** Whether the form is being saved. It may have been closed in the meantime. */
  readonly isSaving: () => boolean
  /** Asks whether to close the form. Resolves to whether it was closed. */
  readonly leave: () => Promise<boolean>
}

const forms = shallowReactive(new Set<OpenForm>())

/** Registers a form until the calling component is unmounted. */
export function useOpenForm(form: OpenForm) {
  forms.add(form)
  onScopeDispose(() => forms.delete(form))
}

const unsavedForms = () => [...forms].filter((form) => form.isUnsaved())

export const isFormOpen = () => [...forms].some((form) => form.isOpen())

export const hasUnsavedForms = () => unsavedForms().length > 0

registerUnsentText(
  '还没保存的表单',
  () => hasUnsavedForms() || [...forms].some((form) => form.isSaving()),
)

async function leaveEach() {
  for (const form of unsavedForms()) if (!(await form.leave())) return false
  return true
}
let leaving: Promise<boolean> | null = null

/**
 * Asks whether to discard each form with unsaved input. Call it before navigation that starts
 * outside the screen, such as by a reminder or the mouse's back button. Resolves to false if the
 * user wants to stay or such a form is being saved. Further calls share the result while a question
 * is open.
 */
export const leaveForms = () => (leaving ??= leaveEach().finally(() => (leaving = null)))
