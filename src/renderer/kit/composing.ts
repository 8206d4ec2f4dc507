import { onScopeDispose } from 'vue'

/** Older keyboards tell only by this number that a key belongs to what is being composed. */
const COMPOSING = 229

/** Escape that drops a half-typed pinyin is for nobody else: dialogs and lists would close on it. */
function keepEscape(event: KeyboardEvent) {
  if (event.code !== 'Escape' && event.key !== 'Escape') return

  if (event.isComposing || event.keyCode === COMPOSING) event.stopImmediatePropagation()
}

/** For the root of a window, before anything else in it listens. */
export function useComposing() {
  addEventListener('keydown', keepEscape, true)
  onScopeDispose(() => removeEventListener('keydown', keepEscape, true))
}
