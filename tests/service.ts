import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import { serve } from '../dev/service/server'
import { createService } from '../dev/service/service'

type Fields = Readonly<Record<string, unknown>>

const DEFAULT_REMINDER = {
  category: 'order_hold',
  group: 'order',
  domain: 'order',
  audience: 'ops',
  level: 'normal',
  priority: 'medium',
  read_aloud: true,
  voice_auto: true,
}

/** Order files with dummy content, for tests that need no real orders. */
export const orderFiles = (...names: string[]) =>
  names.map((name) => ({ name: `${name}.xlsx`, mimeType: '', buffer: Buffer.from(name) }))

/** Starts the service stand-in on a free port. */
export async function startService() {
  const service = createService({ reminders: 40, calendar: false })
  const tokens = new Set<string>()
  const answer: typeof service.answer = (request) => {
    if (request.token) tokens.add(request.token)
    return service.answer(request)
  }
  const server = serve({ ...service, answer }).listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo

  async function send(method: string, path: string, body: Fields = {}, token = '') {
    const response = await fetch(`http://127.0.0.1:${String(port)}${path}`, {
      method,
      headers: {
        'Content-Type': 'application/json',
        'X-Client-Version': '1.0.0',
        Authorization: `Bearer ${token}`,
      },
      ...(method !== 'GET' && { body: JSON.stringify(body) }),
    })
    if (!response.ok) throw new Error(await response.text())
    return response.status === 204 ? null : ((await response.json()) as Fields)
  }
  const dev = (method: string, path: string, body?: Fields) => send(method, `/dev/${path}`, body)

  return {
    port,
    /** All access tokens that were sent with requests. */
    tokens: () => [...tokens],
    /** Simulates a fault, such as a slow response. `dev/service/README.md` lists the fields. */
    fault: (fault: Fields) => dev('POST', 'faults', fault),
    /** Clears all faults and lets the held requests continue. */
    clearFaults: () => dev('DELETE', 'faults'),
    /** The number of requests that are being held. */
    heldCount: async () => (await dev('GET', 'faults'))?.held,
    /** Sends a reminder, by default one of normal urgency that is read aloud. */
    remind: (reminder: Fields) => dev('POST', 'remind', { ...DEFAULT_REMINDER, ...reminder }),
    /**
     * Recreates the sample data with this number of reminders. `dev/service/README.md` lists the
     * fields of `work`, such as `tasks`.
     */
    reset: (messages: number, work: Fields = {}) => dev('POST', 'reset', { messages, ...work }),
    /** Sends a request as this person, with a new login that doesn't affect the client. */
    async requestAs(person: string, method: string, path: string, body?: Fields) {
      const login = await dev('POST', 'login', { person })
      return send(method, path, body, String(login?.access_token))
    },
    expireLogins: () => dev('POST', 'expire'),
    /** The latest requests that the service has received. */
    requests: async () =>
      (await dev('GET', 'log'))?.items as {
        method: string
        path: string
        query: Record<string, string>
      }[],
    stop() {
      server.close()
      server.closeAllConnections()
    },
  }
}
