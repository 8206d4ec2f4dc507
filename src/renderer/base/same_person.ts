import { notificationIdentity } from '../../core/view_as'
import { store } from './store'

/** Who is signed in, and as whom they view the client. Only good for comparing. */
export const signedIn = () => notificationIdentity(store.auth.me)

/** Whether somebody only has to log in again, and comes back to what they were doing. */
export const isLoginExpired = () => !store.auth.loggedIn && store.auth.me !== null

/**
 * Remembers who is there now; the answer tells later whether they still are. What was begun for
 * one person is neither finished nor told in front of the next.
 */
export function samePerson(who: () => unknown = signedIn): () => boolean {
  const person = who()
  return () => who() === person
}
