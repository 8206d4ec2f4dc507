import { registerReset } from './resets'
import { store } from './store'

const waiting = new Set<() => unknown>()
registerReset(() => waiting.clear())

/** Does something once somebody can see the window; what was wanted several times by then, once. */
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
