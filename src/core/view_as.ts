/**
 * Viewing the client as somebody else: which requests are blocked meanwhile, and an identity that
 * changes when such a view starts or ends.
 */

export const VIEW_READ_ONLY = '切换视角时只能看，不能改'

/** Paths that start and stop viewing as somebody else. */
export const VIEW_CONTROL_PATHS: ReadonlySet<string> = new Set([
  '/api/auth/view-as',
  '/api/auth/view-as/stop',
])

/** POST requests that only read. */
const QUERY_POST_PATHS: ReadonlySet<string> = new Set(['/api/orderupload/check'])

const GENERATING_PATH =
  /^\/api\/(ai\/reports\/(morning|evening)$|voice\/samples\/|voice\/messages\/[^/]+\/audio$)/

interface Call {
  readonly method: string
  readonly path: string
}

const writes = ({ method, path }: Call): boolean =>
  method !== 'GET' &&
  path !== '/api/auth/logout' &&
  !VIEW_CONTROL_PATHS.has(path) &&
  !(method === 'POST' && QUERY_POST_PATHS.has(path))

/**
 * Whether a request is blocked while the person views the client as somebody else and may only
 * read: it writes, or makes the service generate a report or audio. Logging out and ending the view
 * are always allowed.
 */
export function viewBlocksRequest(
  person: { readonly read_only?: boolean } | null,
  request: Call,
): boolean {
  return person?.read_only === true && (GENERATING_PATH.test(request.path) || writes(request))
}

/** The role and company that a person views the client as. */
export interface ViewAs {
  readonly viewing_as?: boolean
  readonly view_role?: string | null
  readonly view_company_id?: string | null
}

/** Identifies the person and whom they view the client as. Only for comparisons. */
export function notificationIdentity(
  person: (ViewAs & { readonly person_no: string }) | null,
): string | null {
  if (person === null) return null
  const { person_no, viewing_as, view_role = null, view_company_id = null } = person
  return JSON.stringify(
    viewing_as === true ? [person_no, view_role, view_company_id] : [person_no, null, null],
  )
}
