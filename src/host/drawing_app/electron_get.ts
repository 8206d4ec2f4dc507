import { net } from 'electron'
import type { IncomingMessage } from 'electron'
import type { Readable } from 'node:stream'
import type { SiteGet } from './package_site'

async function* nothing(): AsyncGenerator<Uint8Array> {
  // A redirect brings no body.
}

const headerOf = ({ headers }: IncomingMessage, name: string) =>
  [headers[name.toLowerCase()] ?? []].flat()[0] ?? null

/** The shell's HTTP client, told to stop at each redirect: its `fetch` can't tell where one leads. */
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
    // It also says so when a redirect isn't followed, which is told by then.
    request.on('error', reject)
    request.on('redirect', (status, _method, target) => {
      const header = (name: string) => (name === 'location' ? target : null)
      resolve({ status, header, body: nothing(), cancel })
    })
    request.on('response', (response) => {
      // A line can break before anybody reads; unheard, that would end the client.
      response.on('error', () => undefined)
      resolve({
        status: response.statusCode,
        header: (name) => headerOf(response, name),
        // A stream, as the shell's documentation has it; its types say less.
        body: response as unknown as Readable,
        cancel,
      })
    })
    request.end()
  })
