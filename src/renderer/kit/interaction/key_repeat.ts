import { onScopeDispose } from 'vue'

const CLICKING_KEYS = ['Enter', ' ']

/**
 * A held Enter or Space clicks only once: the first click may open a dialog, and the repeats would
 * confirm it unread. Repeats still type spaces and line breaks.
 */
export function guardKeyRepeat() {
  let first: KeyboardEvent | null = null

  /**
   * Whether to let a repeated key through: Space, and Enter in a textarea, unless the focus has
   * moved since the first keydown, or that keydown was handled or confirmed pinyin.
   */
  const typesText = ({ key, target }: KeyboardEvent) =>
    target === first?.target &&
    !first?.defaultPrevented &&
    !first?.isComposing &&
    (key === ' ' || target instanceof HTMLTextAreaElement)

  function onKey(event: KeyboardEvent) {
    if (!event.repeat) {
      first = event
    } else if (CLICKING_KEYS.includes(event.key) && !typesText(event)) {
      event.preventDefault()
      event.stopImmediatePropagation()
    }
  }
  addEventListener('keydown', onKey, true)
  onScopeDispose(() => removeEventListener('keydown', onKey, true))
}
