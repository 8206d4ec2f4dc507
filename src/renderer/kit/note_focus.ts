import { nextTick, watch } from 'vue'

/**
 * A control that goes off while it works loses the keys. Called before, this gives a function that
 * hands them back afterwards, unless somebody else has them by then. When it has gone, or is still off,
 * they stay with the table or the drawer that it stood in.
 */
export function noteFocus() {
  const focused = document.activeElement
  const around = focused?.closest<HTMLElement>('table[tabindex], .beside-drawer')
  return async () => {
    await nextTick()
    if (document.activeElement !== document.body) return
    if (focused instanceof HTMLElement) focused.focus()
    if (document.activeElement === document.body) around?.focus({ preventScroll: true })
  }
}

/** For what lies over the window: gives what hands the keys back once it has closed. */
export function useGivenFocus(isOpen: () => boolean) {
  let giveBack: (() => Promise<void>) | null = null
  watch(
    isOpen,
    (open) => {
      if (open) giveBack = noteFocus()
    },
    { immediate: true },
  )
  return () => void giveBack?.()
}
