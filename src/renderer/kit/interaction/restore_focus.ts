import { nextTick, watch } from 'vue'

/** What is hidden or off keeps the keys until the window's next picture, then nobody has them. */
function areKeysFree() {
  const holder = document.activeElement
  return (
    !holder || holder === document.body || !holder.checkVisibility() || holder.matches(':disabled')
  )
}

/**
 * A control that goes off while it works loses the keys. Called before, this gives a function that
 * hands them back afterwards, unless somebody else has them by then. When it has gone, or is still off,
 * they stay with the table or the drawer that it stood in.
 */
export function saveFocus() {
  const focused = document.activeElement
  const around = focused?.closest<HTMLElement>('table[tabindex], .nonmodal-drawer')
  return async () => {
    await nextTick()
    if (!areKeysFree()) return
    if (focused instanceof HTMLElement) focused.focus()
    if (areKeysFree()) around?.focus({ preventScroll: true })
  }
}

/** For what lies over the window: gives what hands the keys back once it has closed. */
export function useRestoredFocus(isOpen: () => boolean) {
  let restoreFocus: (() => Promise<void>) | null = null
  watch(
    isOpen,
    (open) => {
      if (open) restoreFocus = saveFocus()
    },
    { immediate: true },
  )
  return () => void restoreFocus?.()
}
