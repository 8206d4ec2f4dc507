/** Finds the function for a request in tables of routes, such as `'GET /api/plan/tasks/:id'`. */

/** A text, a file, or a stream of either. */
export type Body = string | Uint8Array | AsyncIterable<string | Uint8Array> | null

/** A response that isn't simply JSON with status 200. */
export class Reply {
  readonly status: number
  readonly body: Body
  readonly headers: Readonly<Record<string, string>>

  constructor(status: number, body: Body = null, headers: Readonly<Record<string, string>> = {}) {
    this.status = status
    this.body = body
    this.headers = headers
  }
}

/** Thrown by a route to refuse a request. The client shows the text to the user. */
export class Refusal extends Error {
  readonly status: number

  constructor(status: number, detail: string) {
    super(detail)
    this.status = status
  }
}

export const json = (status: number, value: unknown) =>
  new Reply(status, JSON.stringify(value), { 'Content-Type': 'application/json' })

export const notFound = () => new Refusal(404, '没有找到')

/** Runs an operation. Returns the reason if it is refused, and null if it succeeds. */
export function refusalOf(run: () => unknown): string | null {
  try {
    run()
    return null
  } catch (error) {
    if (error instanceof Refusal) return error.message
    throw error
  }
}

export type Route<Call> = (call: Call, ...values: string[]) => unknown
export type Routes<Call> = Readonly<Record<string, Route<Call>>>

export interface Found<Call> {
  readonly run: Route<Call>
  /** The values of the `:name` parts, in order. */
  readonly values: readonly string[]
}

const namesIn = (parts: readonly string[]) => parts.filter((part) => part.startsWith(':')).length

export function createRouter<Call>(...tables: Routes<Call>[]) {
  const rows = tables
    .flatMap((table) => Object.entries(table))
    .map(([row, run]) => {
      const [method = '', path = ''] = row.split(' ')
      return { method, parts: path.split('/'), run }
    })
    // Exact paths are matched before those with `:name` parts.
    .sort((one, other) => namesIn(one.parts) - namesIn(other.parts))

  return (method: string, path: string): Found<Call> | null => {
    const parts = path.split('/')
    for (const row of rows) {
      if (row.method !== method || row.parts.length !== parts.length) continue
      const fits = row.parts.every((part, at) => part.startsWith(':') || part === parts[at])
      if (!fits) continue
      const values = parts.filter((_, at) => row.parts[at]?.startsWith(':'))
      return { run: row.run, values: values.map(decodeURIComponent) }
    }
    return null
  }
}
