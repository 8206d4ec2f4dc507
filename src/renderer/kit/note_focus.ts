import { nextTick } from 'vue'

/**
 * A control that goes off while it works loses the keys. Called before, this gives a function that
 * hands them back afterwards, unless somebody else has them by then.
 */
export function noteFocus() {
  const focused = document.activeElement
  return async () => {
    await nextTick()
    if (document.activeElement === document.body && focused instanceof HTMLElement) focused.focus()
  }
}
