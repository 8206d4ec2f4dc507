import { onScopeDispose, shallowReactive } from 'vue'

/** A form over the window. */
export interface OpenForm {
  readonly isOpen: () => boolean
  /** Whether somebody would lose something with it. */
  readonly isWritten: () => boolean
  /** Asks whether it may go, and answers whether it went. */
  readonly leave: () => Promise<boolean>
}

const forms = shallowReactive(new Set<OpenForm>())

/** For whoever draws a form, as long as it is drawn. */
export function useOpenForm(form: OpenForm) {
  forms.add(form)
  onScopeDispose(() => forms.delete(form))
}

const written = () => [...forms].filter((form) => form.isWritten())

export const isFormOpen = () => [...forms].some((form) => form.isOpen())

export const isWriting = () => written().length > 0

async function leaveEach() {
  for (const form of written()) if (!(await form.leave())) return false
  return true
}
let leaving: Promise<boolean> | null = null

/**
 * For whatever leads away from the screen: false when the person would rather go on writing. They are
 * asked once, whatever else wants to lead them away meanwhile.
 */
export const leaveForms = () => (leaving ??= leaveEach().finally(() => (leaving = null)))
