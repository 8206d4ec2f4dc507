import { store } from './store'

/**
 * What a person has under way in the window, and would lose with their login or view, such as files
 * that are being sent. Whoever does such work registers how to ask.
 */
type AskToLeave = () => Promise<boolean>
const askers = new Set<AskToLeave>()
let isAsking = false

/** `ask` answers at once while there is nothing to lose. */
export const registerLeaving = (ask: AskToLeave) => void askers.add(ask)

const writings = new Set<() => boolean>()

/** Words that wait for their writer through other screens, and go with the window's page or its login. */
export const registerWriting = (isWritten: () => boolean) => void writings.add(isWritten)

export const isAnythingWritten = () => [...writings].some((isWritten) => isWritten())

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
