import { shallowReactive, watch } from 'vue'
import { store } from './store'

/**
 * What a person has under way in the window, and would lose with their login or view, such as files
 * that are being sent. Whoever does such work registers how to ask.
 */
type AskToLeave = () => Promise<boolean>
const askers = new Set<AskToLeave>()
let isAsking = false

/** What quitting would end, too. */
const works = shallowReactive(new Set<() => boolean>())

/** `ask` answers at once while there is nothing to lose. Quitting asks it as long as `isAny`. */
export function registerLeaveGuard(ask: AskToLeave, isAny?: () => boolean) {
  askers.add(ask)
  if (isAny) works.add(isAny)
}
// Not of somebody who has to log in again, and couldn't answer.
watch(
  () => store.auth.loggedIn && [...works].some((isAny) => isAny()),
  (isUnderWay) => void mv.workNote(isUnderWay),
)

/** A screen adds its own when it is first opened. */
const words = shallowReactive(new Map<string, () => boolean>())

/**
 * Words that wait for their writer through other screens, and are lost with the window's page or its
 * login: what they are, such as "智能助手里没问完的问题", and whether there are any.
 */
export const registerUnsentText = (what: string, areThere: () => boolean) =>
  void words.set(what, areThere)

export const unsentTexts = () =>
  [...words].filter(([, areThere]) => areThere()).map(([what]) => what)

/** For whatever ends the window's page or its login: false when the person would rather stay. */
export async function mayLeave(): Promise<boolean> {
  // Whoever stands before a question is asked no second one.
  if (isAsking) return false
  isAsking = true
  try {
    for (const ask of askers) if (!(await ask())) return false
    return true
  } finally {
    isAsking = false
  }
}

/** Somebody ends the client. The host waits for a page that says at once that it asks, and for no other. */
export async function answerQuit() {
  void mv.quitAnswer(false)
  const goes = await mayLeave()
  // Who was logged out meanwhile has nothing left to lose.
  void mv.quitAnswer(goes || !store.auth.loggedIn)
}
