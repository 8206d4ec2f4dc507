import { isObj, validEntries } from '../../core/tools/readers'
import type { ApiRequest, ApiResult, Me, RoleRecord } from '../../shared/records'
import type { Request } from '../service/api_client'

export interface PersonDeps {
  readonly request: Request
  /** An object that identifies the current login; null without one. */
  readonly login: () => object | null
  readonly onChange: () => void
}

/** How long a slow service may still carry out a view change that got no response. */
const LATE_CHANGE_MS = 60_000

const roleOf = (raw: unknown): RoleRecord | null =>
  isObj(raw) && typeof raw.role === 'string' ? { ...raw, role: raw.role } : null

function meOf(raw: unknown): Me | null {
  if (!isObj(raw) || typeof raw.person_no !== 'string' || !Array.isArray(raw.roles)) return null
  return Object.freeze({ ...raw, person_no: raw.person_no, roles: validEntries(raw.roles, roleOf) })
}

/** Loads the record of the signed-in person and tracks whether it is up to date. */
export function createPerson({ request, login, onChange }: PersonDeps) {
  let me: Me | null = null
  /** False from a view change or a failed reload until the record has been reloaded. */
  let isCurrent = false
  /** `performance.now()` when the record was requested. */
  let requestedAt = 0
  let pendingViewChanges = 0
  /** `performance.now()` until which a view change without a response may still be carried out. */
  let mayChangeUntil = 0
  let requestCount = 0
  /**
   * The number of the last request whose response was used, or of a later `changeView`. Responses
   * to earlier requests are outdated and ignored.
   */
  let latestUsed = 0

  const isOutdated = () => !isCurrent || requestedAt < mayChangeUntil

  async function refresh(): Promise<boolean> {
    const loginAtStart = login()
    if (loginAtStart === null) return false
    const requestId = (requestCount += 1)
    const startedAt = performance.now()
    const response = await request({ method: 'GET', path: '/api/auth/me' })
    if (login() !== loginAtStart) return false
    if (requestId < latestUsed) return isCurrent
    latestUsed = requestId
    const person = response.ok ? meOf(response.data) : null
    isCurrent = person !== null
    if (person === null) return false
    requestedAt = startedAt
    me = person
    onChange()
    return true
  }

  return Object.freeze({
    me: () => me,
    /** Whether the record is missing or has to be reloaded. */
    isOutdated,
    /** False also while a view change is running. */
    isUpToDate: () => !isOutdated() && pendingViewChanges === 0,
    /** Reloads the record. False if that fails; the old record is kept then. */
    refresh,
    /** Loads the record if it is missing or outdated. */
    async ensure(): Promise<void> {
      if (isOutdated()) await refresh()
    },
    /**
     * Starts or ends viewing the client as somebody else. Even a failed request may have taken
     * effect, so the record counts as outdated until it is reloaded. After a request without a
     * response, it stays outdated for a minute, as a slow service may change the view later.
     */
    async changeView(change: ApiRequest): Promise<ApiResult> {
      pendingViewChanges += 1
      const response = await request(change)
      pendingViewChanges -= 1
      latestUsed = requestCount += 1
      isCurrent = false
      if (response.unanswered) mayChangeUntil = performance.now() + LATE_CHANGE_MS
      return response
    },
    forget() {
      me = null
      isCurrent = false
      mayChangeUntil = 0
    },
  })
}
