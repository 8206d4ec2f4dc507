import { createHash, randomBytes } from 'node:crypto'
import { str } from '../../src/core/tools/readers'
import { viewerOf } from './calls'
import type { Session } from './calls'
import type { Person } from './data/people'
import { colleagueFrom, personOf } from './data/staff'
import { DAY, MINUTE } from './time'

const CODE_LASTS = 2 * MINUTE
const LOGIN_LASTS = 30 * DAY

const secret = () => randomBytes(32).toString('base64url')

/** The PKCE code challenge (method S256) for a code verifier. */
export const challengeOf = (verifier: string) =>
  createHash('sha256').update(verifier).digest('base64url')

/** Issues login codes, and stores the sessions that they are exchanged for. */
export function createLogins(now: () => number) {
  const codes = new Map<string, { person: Person; challenge: string; until: number }>()
  const sessions = new Map<string, Session>()
  let lastId = 4100

  const ended = new Set<string>()

  function begin(person: Person, device: string, token = `${person.key}.${secret()}`): Session {
    const session: Session = {
      id: (lastId += 1),
      token,
      person,
      device,
      createdAt: now(),
      expiresAt: now() + LOGIN_LASTS,
      viewAs: null,
    }
    sessions.set(session.token, session)
    return session
  }

  /** Restores a session after a restart of the service: the token contains the person's key. */
  function revive(token: string): Session | null {
    const [key, rest] = token.split('.')
    const person = rest && !ended.has(token) ? personOf(key) : null
    return person && begin(person, 'Windows 电脑 · OA', token)
  }

  function end({ token }: Session) {
    sessions.delete(token)
    ended.add(token)
  }

  return Object.freeze({
    begin,

    /** Issues a code for one exchange, bound to the challenge of the client that requested it. */
    issue(person: Person, challenge: string) {
      const code = secret()
      codes.set(code, { person, challenge, until: now() + CODE_LASTS })
      return code
    },

    /** Every attempt uses up the code, even one with a wrong verifier. */
    exchange(code: unknown, verifier: unknown, device: string): Session | null {
      const issued = codes.get(str(code) ?? '')
      codes.delete(str(code) ?? '')
      if (!issued || issued.until <= now()) return null
      if (challengeOf(str(verifier) ?? '') !== issued.challenge) return null
      return begin(issued.person, device)
    },

    find(token: string): Session | null {
      const session = sessions.get(token) ?? revive(token)
      return session && session.expiresAt > now() ? session : null
    },

    end,

    /** Ends the sessions of one person, or of everybody. */
    endAll(person: Person | null) {
      for (const session of sessions.values())
        if (!person || session.person === person) end(session)
    },

    of: (person: Person) => [...sessions.values()].filter((each) => each.person === person),

    latest: () => [...sessions.values()].at(-1)?.person ?? null,

    stopViewing() {
      for (const session of sessions.values()) session.viewAs = null
    },
  })
}

export type Logins = ReturnType<typeof createLogins>

export const viewerOfSession = ({ person, viewAs }: Session) =>
  viewAs
    ? viewerOf(viewAs.role, viewAs.company)
    : viewerOf(person.role, person.company, colleagueFrom(person))
