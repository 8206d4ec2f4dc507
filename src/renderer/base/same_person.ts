import { notificationIdentity } from '../../core/view_as'
import { store } from './store'

/**
 * Identifies the signed-in person and whom they view the client as. Use the result for comparison
 * only.
 */
export const signedIn = () => notificationIdentity(store.auth.me)

/** Whether the login has expired. The person can log in again and continue where they were. */
export const isLoginExpired = () => !store.auth.loggedIn && store.auth.me !== null

/**
 * Remembers the signed-in person. The returned function checks whether that person is still signed
 * in and hasn't started or stopped viewing the client as somebody else. Call the function after
 * each request: nothing may be continued or reported for the next person.
 */
export function samePerson(who: () => unknown = signedIn): () => boolean {
  const person = who()
  return () => who() === person
}
