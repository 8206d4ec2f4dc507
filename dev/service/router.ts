/** Routes as records: `'GET /api/plan/tasks/:id'` → what it answers. */

/** A text or file, or one that comes piece by piece. */
export type Body = string | Uint8Array | AsyncIterable<string | Uint8Array> | null

/** An answer that is more than a record with status 200. */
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

/** Thrown by a route that says no; the text reaches the person. */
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

/** Why something is refused, or null once it is done. */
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
  readonly answer: Route<Call>
  /** What stands in the place of each `:name`, in order. */
  readonly values: readonly string[]
}

const namesIn = (parts: readonly string[]) => parts.filter((part) => part.startsWith(':')).length

export function createRouter<Call>(...tables: Routes<Call>[]) {
  const rows = tables
    .flatMap((table) => Object.entries(table))
    .map(([row, answer]) => {
      const [method = '', path = ''] = row.split(' ')
      return { method, parts: path.split('/'), answer }
    })
    // A path written out goes before one with names in it.
    .sort((one, other) => namesIn(one.parts) - namesIn(other.parts))

  return (method: string, path: string): Found<Call> | null => {
    const parts = path.split('/')
    for (const row of rows) {
      if (row.method !== method || row.parts.length !== parts.length) continue
      const fits = row.parts.every((part, at) => part.startsWith(':') || part === parts[at])
      if (!fits) continue
      const values = parts.filter((_, at) => row.parts[at]?.startsWith(':'))
      return { answer: row.answer, values: values.map(decodeURIComponent) }
    }
    return null
  }
}
