import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import { serve } from '../dev/service/server'
import { createService } from '../dev/service/service'

type Fields = Readonly<Record<string, unknown>>

const ORDINARY = {
  category: 'order_hold',
  group: 'order',
  domain: 'order',
  audience: 'ops',
  level: 'normal',
  priority: 'medium',
  read_aloud: true,
  voice_auto: true,
}

/** Order files for whoever cares only whether the service takes them. */
export const orderFiles = (...names: string[]) =>
  names.map((name) => ({ name: `${name}.xlsx`, mimeType: '', buffer: Buffer.from(name) }))

/** The service stand-in on a port of its own. */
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

  async function ask(method: string, path: string, body: Fields = {}, token = '') {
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
  const dev = (method: string, path: string, body?: Fields) => ask(method, `/dev/${path}`, body)

  return {
    port,
    /** Every token that came with a request. */
    tokens: () => [...tokens],
    /** Lets it misbehave, as `dev/service/faults.ts` tells. */
    fault: (fault: Fields) => dev('POST', 'faults', fault),
    heal: () => dev('DELETE', 'faults'),
    /** How many requests a fault holds until then. */
    held: async () => (await dev('GET', 'faults'))?.held,
    /** An ordinary reminder that is read aloud, where the test doesn't say otherwise. */
    remind: (reminder: Fields) => dev('POST', 'remind', { ...ORDINARY, ...reminder }),
    /** Begins afresh with so many reminders, and more work if need be. */
    refill: (messages: number, work: Fields = {}) => dev('POST', 'reset', { messages, ...work }),
    /** What a colleague does meanwhile, on a computer of their own. */
    async meanwhile(person: string, method: string, path: string, body?: Fields) {
      const login = await dev('POST', 'login', { person })
      return ask(method, path, body, String(login?.access_token))
    },
    expireLogins: () => dev('POST', 'expire'),
    /** The requests so far. */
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
