/** A local HTTP server for tests, which records requests and sends the responses of the test. */
import { createServer } from 'node:http'
import type { IncomingMessage, RequestListener } from 'node:http'
import type { AddressInfo } from 'node:net'

export interface RecordedRequest {
  readonly method?: string
  readonly url?: string
  readonly headers: IncomingMessage['headers']
  readonly body: string
}

/** Returns a listener that responds with `body`: an object as JSON, a string as plain text. */
export const replying =
  (status: number, body?: unknown, headers = {}): RequestListener =>
  (_, response) => {
    const isJson = typeof body === 'object'
    const type = { 'content-type': isJson ? 'application/json; charset=utf-8' : 'text/plain' }
    response.writeHead(status, { ...type, ...headers }).end(isJson ? JSON.stringify(body) : body)
  }

export async function startTestService() {
  let listener: RequestListener = replying(404)
  const requests: RecordedRequest[] = []
  const server = createServer((request, response) => {
    const chunks: Buffer[] = []
    request.on('data', (chunk: Buffer) => chunks.push(chunk))
    request.on('end', () => {
      const { method, url, headers } = request
      requests.push({ method, url, headers, body: Buffer.concat(chunks).toString() })
      listener(request, response)
    })
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    requests,
    respondWith: (next: RequestListener) => (listener = next),
    stop() {
      server.closeAllConnections()
      server.close()
    },
  }
}

export type TestService = Awaited<ReturnType<typeof startTestService>>
