import { shallowReactive, watch } from 'vue'
import { store } from './store'

/**
 * Asks before running work, such as a file upload, is lost by logging out or by viewing the client
 * as somebody else. Resolves to false if the person wants to stay.
 */
type AskToLeave = () => Promise<boolean>
const guards = new Set<AskToLeave>()
let isAsking = false

/** Each function returns whether it has work running that quitting the client would interrupt. */
const workTests = shallowReactive(new Set<() => boolean>())

/**
 * `ask` has to resolve to true at once if there is nothing to lose. Quitting the client asks, too,
 * while `hasWork` returns true.
 */
export function registerLeaveGuard(ask: AskToLeave, hasWork?: () => boolean) {
  guards.add(ask)
  if (hasWork) workTests.add(hasWork)
}
// False while logged out: behind the login page nobody could answer the question.
watch(
  () => store.auth.loggedIn && [...workTests].some((hasWork) => hasWork()),
  (isUnderWay) => void mv.workNote(isUnderWay),
)

/** Drafts by their description. Screens add theirs when they are first opened. */
const drafts = shallowReactive(new Map<string, () => boolean>())

/**
 * Registers a draft that is kept when another screen is opened, but lost when the page is closed or
 * the person logs out. `what` describes it, such as "智能助手里没问完的问题".
 */
export const registerUnsentText = (what: string, hasText: () => boolean) =>
  void drafts.set(what, hasText)

export const unsentTexts = () =>
  [...drafts].filter(([, hasText]) => hasText()).map(([what]) => what)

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
 * The person is quitting the client. The first `false` shows the host that the page is responding;
 * without it the host quits after a timeout.
 */
export async function answerQuit() {
  void mv.quitAnswer(false)
  const mayQuit = await mayLeave()
  // After a logout in the meantime there is nothing left to lose.
  void mv.quitAnswer(mayQuit || !store.auth.loggedIn)
}
