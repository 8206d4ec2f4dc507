import { isObj, validEntries } from '../../core/tools/readers'
import type { ApiRequest, ApiResult, Me, RoleRecord } from '../../shared/records'
import type { Request } from '../service/api_client'

export interface PersonDeps {
  readonly request: Request
  /** The login that is held now, another object each time; null without one. */
  readonly login: () => object | null
  readonly onChange: () => void
}

const roleOf = (raw: unknown): RoleRecord | null =>
  isObj(raw) && typeof raw.role === 'string' ? { ...raw, role: raw.role } : null

function meOf(raw: unknown): Me | null {
  if (!isObj(raw) || typeof raw.person_no !== 'string' || !Array.isArray(raw.roles)) return null
  return Object.freeze({ ...raw, person_no: raw.person_no, roles: validEntries(raw.roles, roleOf) })
}

/** Whom the service takes the signed-in person for, and whether that is still certain. */
export function createPerson({ request, login, onChange }: PersonDeps) {
  let me: Me | null = null
  let isCurrent = false
  let viewChanges = 0
  // Reads can overtake each other; the latest one that was answered counts.
  let reads = 0
  let latestRead = 0

  async function refresh(): Promise<boolean> {
    const asked = login()
    if (asked === null) return false
    const read = (reads += 1)
    const response = await request({ method: 'GET', path: '/api/auth/me' })
    if (login() !== asked) return false
    if (read < latestRead) return isCurrent
    latestRead = read
    const person = response.ok ? meOf(response.data) : null
    isCurrent = person !== null
    if (person === null) return false
    me = person
    onChange()
    return true
  }

  return Object.freeze({
    me: () => me,
    isCertain: () => isCurrent && viewChanges === 0,
    /** False when nobody could be read; whoever was known then stays. */
    refresh,
    /** Reads the person again where the last reading failed or none was made. */
    async ensure(): Promise<void> {
      if (!isCurrent) await refresh()
    },
    /**
     * Sends a change of view. Whatever is answered, it may have come about, so the person
     * counts as unknown until they are read again.
     */
    async changeView(change: ApiRequest): Promise<ApiResult> {
      viewChanges += 1
      const response = await request(change)
      viewChanges -= 1
      latestRead = reads += 1
      isCurrent = false
      return response
    },
    forget() {
      me = null
      isCurrent = false
    },
  })
}
