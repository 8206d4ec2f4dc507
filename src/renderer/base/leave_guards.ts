import { shallowReactive, watch } from 'vue'
import { store } from './store'

/**
 * Asks whether to log out or reload although work would be lost, such as a running upload. Resolves
 * to false if the person wants to stay.
 */
type AskToLeave = () => Promise<boolean>
const guards = new Set<AskToLeave>()
let isAsking = false

/** Functions that return whether there is work that quitting the client would lose. */
const workTests = shallowReactive(new Set<() => boolean>())

/**
 * Registers a question for `mayLeave`. `ask` must resolve to true at once if nothing would be lost.
 * Quitting the client calls `mayLeave`, too, if any `hasWork` returns true.
 */
export function registerLeaveGuard(ask: AskToLeave, hasWork?: () => boolean) {
  guards.add(ask)
  if (hasWork) workTests.add(hasWork)
}
// False while logged out, as the login page would cover the question.
watch(
  () => store.auth.loggedIn && [...workTests].some((hasWork) => hasWork()),
  (isUnderWay) => void mv.workNote(isUnderWay),
)

/** Functions that return whether there is unsent text, by the text's description. */
const unsent = shallowReactive(new Map<string, () => boolean>())

/**
 * Registers text that would be lost if the page is closed or the person logs out, such as a draft or
 * an open form. An example of a description is "智能助手里没问完的问题".
 */
export const registerUnsentText = (description: string, hasText: () => boolean) =>
  void unsent.set(description, hasText)

export const unsentTexts = () =>
  [...unsent].filter(([, hasText]) => hasText()).map(([description]) => description)

/**
 * Asks about work that would be lost; call it before logging out or reloading the page. Resolves to
 * false if the person wants to stay.
 */
export async function mayLeave(): Promise<boolean> {
  // The person is being asked already.
  if (isAsking) return false
  isAsking = true
  try {
    for (const ask of guards) if (!(await ask())) return false
    return true
  } finally {
    isAsking = false
  }
}

/**
 * Called when the person quits the client and work would be lost. The first `false` shows the host
 * that the page responds; without it the host quits after a timeout.
 */
export async function answerQuit() {
  void mv.quitAnswer(false)
  // The login page would cover the question.
  const mayQuit = !store.auth.loggedIn || (await mayLeave())
  // After a logout in the meantime there is nothing left to lose.
  void mv.quitAnswer(mayQuit || !store.auth.loggedIn)
}
