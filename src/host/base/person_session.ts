import type { AuthState } from '../../shared/records'

/** The part of the session that preferences need: who is signed in. */
export interface PersonSession {
  readonly state: () => Pick<AuthState, 'me'>
}

/** The signed-in person's number; null if nobody is signed in or their record hasn't loaded. */
export const personNo = (session: PersonSession) => session.state().me?.person_no ?? null
