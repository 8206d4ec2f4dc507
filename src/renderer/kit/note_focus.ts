import { nextTick, watch } from 'vue'

/**
 * A control that goes off while it works loses the keys. Called before, this gives a function that
 * hands them back afterwards, unless somebody else has them by then. When its row has gone, they stay
 * with the table.
 */
export function noteFocus() {
  const focused = document.activeElement
  const table = focused?.closest<HTMLElement>('table[tabindex]')
  return async () => {
    await nextTick()
    if (document.activeElement !== document.body) return
    if (focused instanceof HTMLElement && focused.isConnected) focused.focus()
    else table?.focus({ preventScroll: true })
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
