import { net } from 'electron'
import type { IncomingMessage } from 'electron'
import type { Readable } from 'node:stream'
import type { SiteGet } from './package_site'

async function* emptyBody(): AsyncGenerator<Uint8Array> {
  // Electron doesn't expose the body of a redirect.
}

const headerOf = ({ headers }: IncomingMessage, name: string) =>
  [headers[name.toLowerCase()] ?? []].flat()[0] ?? null

/** Uses Electron's `net.request`, as its `fetch` doesn't reveal the target of a redirect. */
export const siteGet: SiteGet = (url, stop) =>
  new Promise((resolve, reject) => {
    stop.throwIfAborted()
    const request = net.request({
      url,
      redirect: 'manual',
      credentials: 'omit',
      cache: 'no-store',
    })
    const cancel = () => request.abort()
    stop.addEventListener('abort', () => {
      cancel()
      reject(new Error('stopped'))
    })
    // Also emitted after a redirect that isn't followed, when `reject` no longer has an effect.
    request.on('error', reject)
    request.on('redirect', (status, _method, target) => {
      const header = (name: string) => (name === 'location' ? target : null)
      resolve({ status, header, body: emptyBody(), cancel })
    })
    request.on('response', (response) => {
      // Without a listener, a connection that breaks before the body is read crashes the client.
      response.on('error', () => undefined)
      resolve({
        status: response.statusCode,
        header: (name) => headerOf(response, name),
        // A readable stream according to Electron's documentation, but not to its types.
        body: response as unknown as Readable,
        cancel,
      })
    })
    request.end()
  })
