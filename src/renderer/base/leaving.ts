/**
 * What a person has under way in the window, and would lose with their login or view, such as files
 * that are being sent. Whoever does such work registers how to ask.
 */
type AskToLeave = () => Promise<boolean>
const askers = new Set<AskToLeave>()

/** `ask` answers at once while there is nothing to lose. */
export const registerLeaving = (ask: AskToLeave) => void askers.add(ask)

/** For whatever ends the window's page or its login: false when the person would rather stay. */
export async function mayLeave(): Promise<boolean> {
  for (const ask of askers) if (!(await ask())) return false
  return true
}
