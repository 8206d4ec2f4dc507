import { onScopeDispose } from 'vue'

/** The `keyCode` of keys that an input method (IME) handles. Some IMEs don't set `isComposing`. */
const INPUT_METHOD_KEY = 229

/**
 * Keeps Escape from closing dialogs and dropdowns while it cancels half-typed pinyin, or while
 * `isCovered` returns true because the login page covers them. Call it in the root component of a
 * window, before anything else adds a listener.
 */
export function guardEscape(isCovered = () => false) {
  function onKey(event: KeyboardEvent) {
    if (event.code !== 'Escape' && event.key !== 'Escape') return
    const isComposing = event.isComposing || event.keyCode === INPUT_METHOD_KEY
    if (isComposing || isCovered()) event.stopImmediatePropagation()
  }
  addEventListener('keydown', onKey, true)
  onScopeDispose(() => removeEventListener('keydown', onKey, true))
}
