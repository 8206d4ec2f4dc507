import type { AuthState } from '../../shared/records'

/** The part of the session that preferences need: who is signed in. */
export interface PersonSession {
  readonly state: () => Pick<AuthState, 'me'>
}

/** The signed-in person's number; null until their record has loaded. */
export const personNo = (session: PersonSession) => session.state().me?.person_no ?? null
