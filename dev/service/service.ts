import { isVersion } from '../../src/core/tools/version'
import type { Amounts } from './area'
import { createDrawingSite } from './areas/drawing/site'
import { createLoginRoutes } from './areas/login/auth'
import { area as messages } from './areas/messages/area'
import { createUpdates } from './areas/updates/updates'
import type { OpenCall, LoggedRequest, Session } from './calls'
import { createRandom } from './data/random'
import { createDevRoutes, amountsOf } from './dev'
import { createFaults } from './faults'
import type { Fault } from './faults'
import { createLogins, viewerOfSession } from './logins'
import { createRemind } from './remind'
import { createRouter, notFound, Refusal } from './router'
import { startAreas } from './start_areas'
import { stamp } from './time'

export interface Request extends OpenCall {
  readonly method: string
  readonly path: string
  readonly token: string
}

const LOG_MAX = 2000

/** Paths that accept more than GET requests while a person views the client as somebody else. */
const WHILE_VIEWING = [
  '/api/auth/view-as',
  '/api/auth/view-as/stop',
  '/api/auth/logout',
  '/api/orderupload/check',
  '/api/pixora/launch-ticket',
]

/** The service without its HTTP server. */
export function createService({ now = Date.now, reminders = 4000, calendar = true } = {}) {
  const logins = createLogins(now)
  const faults = createFaults()
  const log: LoggedRequest[] = []

  const begin = (size: number, amounts: Amounts) =>
    startAreas({ now, logins, reminders: size, amounts, calendar })
  let areas = begin(reminders, amountsOf({}))
  const remind = createRemind({
    inbox: () => areas.use(messages).inbox,
    random: createRandom(now()),
    person: logins.latest,
  })

  const updates = createUpdates(now)
  const findOpen = createRouter(
    createLoginRoutes(logins),
    updates.routes,
    createDrawingSite(logins),
    createDevRoutes({
      logins,
      faults,
      log,
      updates,
      remind,
      reset(size, amounts) {
        logins.stopViewing()
        areas = begin(size ?? reminders, amounts)
      },
    }),
  )

  function sessionOf({ token, client }: Request): Session {
    const session = logins.find(token)
    if (!session) throw new Refusal(401, '登录已过期，请重新登录')
    if (!isVersion(client)) throw new Refusal(400, '缺少客户端版本号')
    return session
  }

  function logRequest({ method, path, query, token }: Request) {
    log.push({
      at: stamp(now()),
      method,
      path,
      query: Object.fromEntries(query),
      person: logins.find(token)?.person.key ?? null,
    })
    if (log.length > LOG_MAX) log.shift()
  }

  return Object.freeze({
    remind,

    faultFor: (method: string, path: string): Fault | null =>
      path.startsWith('/dev/') ? null : faults.faultFor(method, path),
    faultsCleared: faults.cleared,

    answer(request: Request): unknown {
      const { method, path } = request
      const open = findOpen(method, path)
      if (path.startsWith('/api/') || path.startsWith('/static/')) logRequest(request)
      if (open) return open.run(request, ...open.values)
      if (!path.startsWith('/api/')) throw notFound()

      const session = sessionOf(request)
      const found = areas.find(method, path)
      if (!found) throw notFound()
      if (session.viewAs && method !== 'GET' && !WHILE_VIEWING.includes(path))
        throw new Refusal(403, '切换视角时只能看，不能改')
      const viewer = viewerOfSession(session)
      areas.settle(viewer)
      return found.run({ ...request, session, viewer }, ...found.values)
    },
  })
}

export type Service = ReturnType<typeof createService>
