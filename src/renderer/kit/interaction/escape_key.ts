import { onScopeDispose } from 'vue'

/** The `keyCode` of keys that an input method handles. Some don't set `isComposing`. */
const COMPOSING = 229

/**
 * Dialogs and dropdowns close on every Escape. Hides from them an Escape that cancels half-typed
 * pinyin, and any Escape while they are covered (`isOutOfSight`). Call it in the root component of
 * a window, before anything else adds a listener.
 */
export function guardEscape(isOutOfSight = () => false) {
  function keepEscape(event: KeyboardEvent) {
    if (event.code !== 'Escape' && event.key !== 'Escape') return
    const isComposed = event.isComposing || event.keyCode === COMPOSING
    if (isComposed || isOutOfSight()) event.stopImmediatePropagation()
  }
  addEventListener('keydown', keepEscape, true)
  onScopeDispose(() => removeEventListener('keydown', keepEscape, true))
}
