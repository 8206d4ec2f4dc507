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
  answer: (response: HeadersReceivedResponse) => void,
) => void
type Permission = Parameters<NonNullable<CheckHandler>>[1]

/** What pages may ask for, under the shell's name and under Chromium's own. */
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

/** An answer's head, as the host lets it pass. Headers that came as bytes are read as UTF-8. */
export function headForHost({ url, status, statusText, headers }: Response) {
  const responseHeaders = Object.fromEntries(
    [...headers].map(([name, value]) => [name, [Buffer.from(value, 'latin1').toString()]]),
  )
  const statusLine = `HTTP/1.1 ${status} ${statusText}`
  let head: HeadersReceivedResponse = { responseHeaders, statusLine }
  onHeaders?.({ url, ...head } as OnHeadersReceivedListenerDetails, (response) => {
    if (response.responseHeaders) head = { statusLine, ...response }
  })
  return {
    statusText: head.statusLine?.split(' ').slice(2).join(' ') ?? '',
    headers: Object.entries(head.responseHeaders ?? {}).map(([name, values]): [string, string] => [
      name,
      [values].flat().join(', '),
    ]),
  }
}

function isPermitted(contents: WebContents, permission: Permission, requestingUrl: string) {
  const details = { isMainFrame: true, requestingUrl }
  if (onCheck && !onCheck(contents, permission, requestingUrl, details)) return false
  let granted = onRequest === null
  onRequest?.(contents, permission, (answer) => void (granted = answer), details)
  return granted
}

/** Hands Chromium the host's answers for a page. They hold for all its pages. */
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
