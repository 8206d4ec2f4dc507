import { registerReset } from './resets'
import { store } from './store'

const waiting = new Set<() => unknown>()
registerReset(() => waiting.clear())

/**
 * Runs `act` at once if the window is visible, otherwise as soon as it is shown. A function that is
 * passed several times while the window is hidden runs only once.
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
