import type { Rec } from '../../src/core/tools/readers'
import type { Person, Role } from './data/people'
import { colleagueOf } from './data/staff'
import type { Colleague } from './data/staff'

/** What every route gets. */
export interface OpenCall {
  readonly query: URLSearchParams
  /** The fields of a form or of a JSON record; an uploaded file is a field with its bytes. */
  readonly body: Rec
  /** A header of the request; empty when there is none. */
  readonly header: (name: string) => string
  /** The service's own address, as the caller wrote it. */
  readonly origin: string
  readonly client: string
}

/** The role and company whose data are answered. Two persons of one role share a desk. */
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

/** What a route behind the login gets. */
export interface Call extends OpenCall {
  readonly session: Session
  readonly viewer: Viewer
}

/** One line of the log: what was asked, never with which token. */
export interface Seen {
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

/** Sees all companies. */
export const seesAll = ({ role }: Viewer) => role === 'hq' || role === 'platform_admin'

/** One record for each desk, made when it is first needed. */
export function createPerViewer<Desk>(
  make: (viewer: Viewer) => Desk,
  keyOf: (viewer: Viewer) => string | number = ({ key }) => key,
) {
  const stores = new Map<string | number, Desk>()
  return (viewer: Viewer): Desk => {
    const key = keyOf(viewer)
    const known = stores.get(key)
    if (known) return known
    const store = make(viewer)
    stores.set(key, store)
    return store
  }
}

/** For what colleagues of one role don't share, such as their plans. */
export const personKey = ({ self }: Viewer) => self.id
