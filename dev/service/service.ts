import { isVersion } from '../../src/core/version'
import { createAccountRoutes } from './account'
import { createAiRoutes } from './ai'
import { createAuthRoutes, createLoginRoutes } from './auth'
import type { OpenCall, Seen, Session } from './calls'
import { createChance } from './data/chance'
import { createDashboardRoutes } from './dashboard'
import { createDevRoutes } from './dev'
import { createDubanRoutes } from './duban'
import type { Fault } from './faults'
import { createFaults } from './faults'
import { createHome } from './home'
import { createInbox } from './inbox'
import type { Logins } from './logins'
import { createLogins, viewerOfSession } from './logins'
import { createOpinionRoutes } from './opinions'
import { createOrderRoutes } from './orders'
import { createPlanRoutes } from './plan'
import { createPlanDesks } from './plan_desks'
import { createPlanNoteRoutes } from './plan_notes'
import { createPreferences } from './preferences'
import { createRemind } from './remind'
import { createReportRoutes } from './reports'
import { createRouter, notFound, Refusal } from './router'
import { createThemeBook } from './theme_book'
import { createThemeRoutes } from './themes'
import { stamp } from './time'
import { createTodoBook } from './todo_book'
import { createTodoRoutes } from './todos'
import { createUpdates } from './updates'
import { createVoiceRoutes } from './voice'
import { createWorkbenchRoutes } from './workbench'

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

/** Everything behind the login, with its sample data as on the first day. */
function startAreas(now: () => number, logins: Logins, size: number) {
  const preferences = createPreferences()
  const inbox = createInbox({ now, size, preferences })
  const plans = createPlanDesks(now, inbox)
  const todos = createTodoBook(now)
  const themes = createThemeBook(now)
  const home = createHome(now, todos)
  const find = createRouter(
    createAuthRoutes(logins, now),
    createAccountRoutes(now),
    preferences.routes,
    inbox.routes,
    createVoiceRoutes({ inbox, preferences }),
    createPlanRoutes({ now, inbox, desks: plans }),
    createPlanNoteRoutes(now),
    createTodoRoutes(todos),
    createDubanRoutes(now, todos),
    createWorkbenchRoutes(now, todos),
    createThemeRoutes(now, themes),
    createOpinionRoutes(now, themes),
    home.routes,
    createDashboardRoutes(now, home),
    createReportRoutes(now),
    createAiRoutes(now),
    createOrderRoutes(now),
  )
  return { inbox, plans, find }
}

/** The whole service without its HTTP side. */
export function createService({ now = Date.now, reminders = 4000 } = {}) {
  const logins = createLogins(now)
  const faults = createFaults()
  const seen: Seen[] = []

  let areas = startAreas(now, logins, reminders)
  const remind = createRemind({
    inbox: () => areas.inbox,
    chance: createChance(now()),
    person: logins.latest,
  })

  const updates = createUpdates(now)
  const findOpen = createRouter(
    createLoginRoutes(logins),
    updates.routes,
    createDevRoutes({
      logins,
      faults,
      seen,
      updates,
      remind,
      reset(size = reminders) {
        logins.stopViewing()
        areas = startAreas(now, logins, size)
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
    remind,

    strike: (method: string, path: string): Fault | null =>
      path.startsWith('/dev/') ? null : faults.strike(method, path),

    answer(request: Request): unknown {
      const { method, path } = request
      const open = findOpen(method, path)
      if (path.startsWith('/api/') || path.startsWith('/static/')) note(request)
      if (open) return open.answer(request, ...open.values)
      if (!path.startsWith('/api/')) throw notFound()

      const session = sessionOf(request)
      const found = areas.find(method, path)
      if (!found) throw notFound()
      if (session.viewAs && method !== 'GET' && !WHILE_VIEWING.includes(path))
        throw new Refusal(403, '切换视角时只能看，不能改')
      const viewer = viewerOfSession(session)
      areas.plans.settle(viewer)
      return found.answer({ ...request, session, viewer }, ...found.values)
    },
  })
}

export type Service = ReturnType<typeof createService>
