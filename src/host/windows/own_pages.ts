import type { Session, WebContents } from 'electron'

const LOOPBACK = ['localhost', '127.0.0.1']

/** Whether a URL can be one of the client's own pages: a file, or the local dev server. */
export function isLocalPageUrl(address: string): boolean {
  if (!URL.canParse(address)) return false
  const { protocol, hostname } = new URL(address)
  if (protocol === 'file:') return true
  return (protocol === 'http:' || protocol === 'https:') && LOOPBACK.includes(hostname)
}

const withoutHash = (address: string) => address.split('#', 1)[0]

/** Blocks new windows and navigation to other pages. A page may reload itself. */
export function harden(contents: WebContents) {
  contents.on('will-navigate', (event) => {
    if (withoutHash(event.url) !== withoutHash(contents.getURL())) event.preventDefault()
  })
  contents.setWindowOpenHandler(() => ({ action: 'deny' }))
}

/** Denies all permissions, except that the client's own pages may write to the clipboard. */
export function refusePermissions(session: Session) {
  const allowed = (permission: string, address: string | undefined) =>
    permission === 'clipboard-sanitized-write' && isLocalPageUrl(address ?? '')

  session.setPermissionRequestHandler((_contents, permission, callback, { requestingUrl }) => {
    callback(allowed(permission, requestingUrl))
  })
  session.setPermissionCheckHandler((_contents, permission, origin, { requestingUrl }) =>
    allowed(permission, requestingUrl ?? origin),
  )
}
