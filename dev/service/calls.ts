import type { Rec } from '../../src/core/tools/readers'
import type { Person, Role } from './data/people'
import { colleagueOf } from './data/staff'
import type { Colleague } from './data/staff'

/** A request, as routes without a login get it. */
export interface OpenCall {
  readonly query: URLSearchParams
  /** The fields of a form or of a JSON object. An uploaded file is a field with its bytes. */
  readonly body: Rec
  /** A header of the request; empty if it is missing. */
  readonly header: (name: string) => string
  /** The service's own address, with the host name from the request's `Host` header. */
  readonly origin: string
  readonly client: string
}

/**
 * The role and company whose data are returned. People with the same role and company share most
 * data.
 */
export interface Viewer {
  readonly key: string
  readonly role: Role | null
  readonly company: string
  readonly self: Colleague
}

export interface Session {
  readonly id: number
  readonly token: string
  readonly person: Person
  readonly device: string
  readonly createdAt: number
  readonly expiresAt: number
  viewAs: { readonly role: Role; readonly company: string } | null
}

/** A request, as routes behind the login get it. */
export interface Call extends OpenCall {
  readonly session: Session
  readonly viewer: Viewer
}

/** An entry of the request log, which never contains tokens. */
export interface LoggedRequest {
  readonly at: string
  readonly method: string
  readonly path: string
  readonly query: Readonly<Record<string, string>>
  readonly person: string | null
}

export const viewerOf = (
  role: Role | null,
  company: string,
  self = colleagueOf(role, company),
): Viewer => ({
  key: `${role ?? 'none'}@${company}`,
  role,
  company,
  self,
})

/** Whether the person sees all companies. */
export const seesAll = ({ role }: Viewer) => role === 'hq' || role === 'platform_admin'

/** Stores one record per viewer, created when it is first needed. */
export function createPerViewer<Store>(
  make: (viewer: Viewer) => Store,
  keyOf: (viewer: Viewer) => string | number = ({ key }) => key,
) {
  const stores = new Map<string | number, Store>()
  return (viewer: Viewer): Store => {
    const key = keyOf(viewer)
    const known = stores.get(key)
    if (known) return known
    const store = make(viewer)
    stores.set(key, store)
    return store
  }
}

/** The key for data that colleagues with the same role don't share, such as their plans. */
export const personKey = ({ self }: Viewer) => self.id
