import { nextTick, onScopeDispose, watch } from 'vue'

/**
 * Whether the focus is lost or about to be: browsers drop the focus of a hidden, disabled or inert
 * control only with the next frame.
 */
export function isFocusLost() {
  const active = document.activeElement
  return (
    !active ||
    active === document.body ||
    !active.checkVisibility() ||
    active.matches(':disabled, [inert] *')
  )
}

/**
 * If a control can't be focused again, because it was removed or is still disabled, the first of
 * these elements around it is focused instead. `.disabled-reason` is skipped unless it has a reason.
 */
const CONTAINERS = ['table[tabindex]', '.disabled-reason', '.nonmodal-drawer']

/**
 * Remembers the focused control; call it before the control is disabled or covered. The returned
 * function restores the focus unless another control has it by then.
 */
export function saveFocus() {
  const focused = document.activeElement
  const containers = CONTAINERS.map((selector) => focused?.closest<HTMLElement>(selector))
  const field = focused as Partial<HTMLInputElement> | null
  const selection = [field?.selectionStart ?? null, field?.selectionEnd ?? null] as const
  return async () => {
    await nextTick()
    if (!isFocusLost()) return
    if (focused instanceof HTMLElement) focused.focus()
    // Dialogs select the whole text of a field when they try to keep the focus in it.
    if (selection[0] !== null) field?.setSelectionRange?.(...selection)
    for (const container of containers) if (isFocusLost()) container?.focus({ preventScroll: true })
  }
}

/**
 * Remembers the focused control whenever a dialog or drawer opens. Returns a function that restores
 * the focus; call it once the dialog has closed. If the dialog is removed while it is open, the
 * focus is restored, too.
 */
export function useRestoredFocus(isOpen: () => boolean) {
  let restoreFocus: (() => Promise<void>) | null = null
  watch(
    isOpen,
    (open) => {
      if (open) restoreFocus = saveFocus()
    },
    { immediate: true },
  )
  const restore = () => {
    void restoreFocus?.()
    restoreFocus = null
  }
  // A dialog that is removed before it has closed, for example by `v-if`, emits no `closed` event.
  onScopeDispose(restore)
  return restore
}
