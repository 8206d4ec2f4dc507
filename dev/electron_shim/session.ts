/*
 * Stores the host's permission and header handlers in module variables, one of each, so that
 * registering another replaces the last and `null` clears a permission handler. Nothing runs at
 * registration. `headForHost` consults the header handler for each response it is given, while
 * `applyPermissions` asks the permission handlers about a loaded page and sends the answers to
 * Chromium.
 */
import type {
  HeadersReceivedResponse,
  OnHeadersReceivedListenerDetails,
  Session,
  WebContents,
  WebRequest,
} from 'electron'
import type { Page } from 'playwright-core'
import type { PartOf } from './real'

type RequestHandler = Parameters<Session['setPermissionRequestHandler']>[0]
type CheckHandler = Parameters<Session['setPermissionCheckHandler']>[0]
type HeadersHandler = (
  details: OnHeadersReceivedListenerDetails,
  respond: (response: HeadersReceivedResponse) => void,
) => void
type Permission = Parameters<NonNullable<CheckHandler>>[1]

/** Permissions that pages can ask for: Electron's name and Chromium's. */
const PERMISSIONS: readonly (readonly [Permission, string])[] = [
  ['clipboard-sanitized-write', 'clipboard-write'],
  ['clipboard-read', 'clipboard-read'],
  ['notifications', 'notifications'],
  ['geolocation', 'geolocation'],
  ['media', 'microphone'],
  ['media', 'camera'],
]

let onRequest: RequestHandler = null
let onCheck: CheckHandler = null
let onHeaders: HeadersHandler | null = null

export const session = {
  defaultSession: {
    setPermissionRequestHandler: (handler: RequestHandler) => void (onRequest = handler),
    setPermissionCheckHandler: (handler: CheckHandler) => void (onCheck = handler),
    webRequest: {
      onHeadersReceived: (handler: HeadersHandler) => void (onHeaders = handler),
    } as WebRequest,
  } satisfies PartOf<Session>,
}

/**
 * The status text and headers of a response, after the host's `onHeadersReceived` has changed them.
 * Header values are decoded as UTF-8.
 */
export function headForHost({ url, status, statusText, headers }: Response) {
  // Fetch exposes each header byte as one character, so the bytes are recovered as Latin-1 first:
  // "é" sent as two bytes arrives as "Ã©" and becomes "é" again.
  const responseHeaders = Object.fromEntries(
    [...headers].map(([name, value]) => [name, [Buffer.from(value, 'latin1').toString()]]),
  )
  const statusLine = `HTTP/1.1 ${status} ${statusText}`
  let head: HeadersReceivedResponse = { responseHeaders, statusLine }
  onHeaders?.({ url, ...head } as OnHeadersReceivedListenerDetails, (response) => {
    // An answer without headers leaves the response as it was. The spread comes last, so a status
    // line from the host wins over the original.
    if (response.responseHeaders) head = { statusLine, ...response }
  })
  // Drops the protocol and the code: "HTTP/1.1 404 Not Found" gives "Not Found". Several values of
  // one header are joined into one.
  return {
    statusText: head.statusLine?.split(' ').slice(2).join(' ') ?? '',
    headers: Object.entries(head.responseHeaders ?? {}).map(([name, values]): [string, string] => [
      name,
      [values].flat().join(', '),
    ]),
  }
}

/**
 * The check handler can only veto. After that the request handler decides, and without one the
 * permission is granted. It has to answer synchronously, since an answer after the return counts
 * as a denial.
 */
function isPermitted(contents: WebContents, permission: Permission, requestingUrl: string) {
  const details = { isMainFrame: true, requestingUrl }
  if (onCheck && !onCheck(contents, permission, requestingUrl, details)) return false
  let granted = onRequest === null
  onRequest?.(contents, permission, (answer) => void (granted = answer), details)
  return granted
}

/** Passes the host's permissions for a page on to Chromium, which applies them to all pages. */
export async function applyPermissions(contents: unknown, page: Page) {
  const devtools = await page.context().newCDPSession(page)
  for (const [permission, name] of PERMISSIONS) {
    const permitted = isPermitted(contents as WebContents, permission, page.url())
    await devtools.send('Browser.setPermission', {
      permission: { name },
      setting: permitted ? 'granted' : 'denied',
    })
  }
  await devtools.detach()
}
