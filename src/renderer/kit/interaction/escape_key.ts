import { onScopeDispose } from 'vue'

/** The `keyCode` of keys that an input method handles. Some don't set `isComposing`. */
const INPUT_METHOD_KEY = 229

/**
 * Dialogs and dropdowns close on every Escape. Hides from them an Escape that cancels half-typed
 * pinyin, and any Escape while they are covered (`isOutOfSight`). Call it in the root component of
 * a window, before anything else adds a listener.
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
