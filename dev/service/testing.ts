import { Refusal } from './router'
import { createService } from './service'

export type ResponseBody = Record<string, unknown>

/** A service on a Monday morning, called without HTTP. A refused request returns its status. */
export function openService() {
  let now = Date.parse('2026-03-02T09:30:00+08:00')
  const service = createService({ now: () => now, reminders: 600 })

  function ask<T = ResponseBody>(row: string, body: ResponseBody = {}, token = ''): T {
    const [method = '', address = ''] = row.split(' ')
    const url = new URL(address, 'http://127.0.0.1:8014')
    const request = { method, path: url.pathname, query: url.searchParams, origin: url.origin }
    try {
      const header = () => ''
      return service.answer({ ...request, client: '1.0.0', body, token, header }) as T
    } catch (error) {
      if (error instanceof Refusal) return error.status as T
      throw error
    }
  }

  return {
    ask,
    /** Logs in as this person. Returns a function that sends their requests. */
    as(person: string) {
      const { access_token } = ask<{ access_token: string }>('POST /dev/login', { person })
      return <T = ResponseBody>(row: string, body?: ResponseBody) => ask<T>(row, body, access_token)
    },
    later: (ms: number) => void (now += ms),
  }
}
