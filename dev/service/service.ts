import { createAccountRoutes } from './account'
import { createAuthRoutes, createLoginRoutes } from './auth'
import type { Call, OpenCall, Seen, Session } from './calls'
import { createDevRoutes } from './dev'
import type { Fault } from './faults'
import { createFaults } from './faults'
import { createLogins, viewerOfSession } from './logins'
import type { Routes } from './router'
import { createRouter, notFound, Refusal } from './router'
import { stamp } from './time'

export interface Request extends OpenCall {
  readonly method: string
  readonly path: string
  readonly token: string
}

const SEEN_MAX = 2000

/** What a person may still send while viewing as somebody else. */
const WHILE_VIEWING = [
  '/api/auth/view-as',
  '/api/auth/view-as/stop',
  '/api/auth/logout',
  '/api/orderupload/check',
]

const isVersion = (text: string) => /^(0|[1-9]\d*)(\.(0|[1-9]\d*)){2}$/.test(text)

/** The whole service without its HTTP side. */
export function createService({ now = Date.now }: { now?: () => number } = {}) {
  const logins = createLogins(now)
  const faults = createFaults()
  const seen: Seen[] = []

  const startAreas = (): Routes<Call>[] => [createAuthRoutes(logins, now), createAccountRoutes(now)]
  let findGuarded = createRouter(...startAreas())

  const findOpen = createRouter(
    createLoginRoutes(logins),
    createDevRoutes({
      logins,
      faults,
      seen,
      reset() {
        logins.stopViewing()
        findGuarded = createRouter(...startAreas())
      },
    }),
  )

  function sessionOf({ token, client }: Request): Session {
    const session = logins.find(token)
    if (!session) throw new Refusal(401, '登录已过期，请重新登录')
    if (!isVersion(client)) throw new Refusal(400, '缺少客户端版本号')
    return session
  }

  function note({ method, path, query, token }: Request) {
    seen.push({
      at: stamp(now()),
      method,
      path,
      query: Object.fromEntries(query),
      person: logins.find(token)?.person.key ?? null,
    })
    if (seen.length > SEEN_MAX) seen.shift()
  }

  return Object.freeze({
    strike: (method: string, path: string): Fault | null =>
      path.startsWith('/dev/') ? null : faults.strike(method, path),

    answer(request: Request): unknown {
      const { method, path } = request
      const open = findOpen(method, path)
      if (!path.startsWith('/dev/') && !path.startsWith('/sso/')) note(request)
      if (open) return open.answer(request, ...open.values)
      if (!path.startsWith('/api/')) throw notFound()

      const session = sessionOf(request)
      const found = findGuarded(method, path)
      if (!found) throw notFound()
      if (session.viewAs && method !== 'GET' && !WHILE_VIEWING.includes(path))
        throw new Refusal(403, '切换视角时只能看，不能改')
      return found.answer(
        { ...request, session, viewer: viewerOfSession(session) },
        ...found.values,
      )
    },
  })
}

export type Service = ReturnType<typeof createService>
