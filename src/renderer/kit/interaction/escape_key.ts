import { onScopeDispose } from 'vue'

/** Older keyboards tell only by this number that a key belongs to what is being composed. */
const COMPOSING = 229

/**
 * Dialogs and lists close on every Escape. This keeps from them the one that drops a half-typed
 * pinyin, and any while they are out of sight. For the root of a window, before anything else in it
 * listens.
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
