import { onScopeDispose } from 'vue'

const PRESSING_KEYS = ['Enter', ' ']

/**
 * A held Enter or space bar presses once: what the first press has brought, nobody has read yet. It
 * goes on only where it writes: spaces anywhere, Enter in a text of several lines.
 */
export function guardKeyRepeat() {
  let first: KeyboardEvent | null = null

  /** Where Enter sends the text, or ends a word of an input method, it has made no line. */
  const writesOn = ({ key, target }: KeyboardEvent) =>
    target === first?.target &&
    !first?.defaultPrevented &&
    !first?.isComposing &&
    (key === ' ' || target instanceof HTMLTextAreaElement)

  function onKey(event: KeyboardEvent) {
    if (!event.repeat) {
      first = event
    } else if (PRESSING_KEYS.includes(event.key) && !writesOn(event)) {
      event.preventDefault()
      event.stopImmediatePropagation()
    }
  }
  addEventListener('keydown', onKey, true)
  onScopeDispose(() => removeEventListener('keydown', onKey, true))
}
