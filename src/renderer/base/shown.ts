import { registerReset } from './resets'
import { store } from './store'

const waiting = new Set<() => unknown>()
registerReset(() => waiting.clear())

/**
 * Runs `act` at once, or when the hidden window is shown. A function that was passed in several
 * times runs once.
 */
export function whenShown(act: () => unknown) {
  if (store.shown) act()
  else waiting.add(act)
}

export function noteShown(shown: boolean) {
  store.shown = shown
  if (!shown) return
  const due = [...waiting]
  waiting.clear()
  due.forEach((act) => act())
}
