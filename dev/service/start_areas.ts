import { createAccountRoutes } from './areas/account'
import { createAiRoutes } from './areas/ai'
import { createAuthRoutes } from './areas/auth'
import { createDashboardRoutes } from './areas/dashboard'
import { createDubanRoutes } from './areas/duban'
import { createHome } from './areas/home'
import { createInbox } from './areas/inbox'
import { createOpinionRoutes } from './areas/opinions'
import { createOrderRoutes } from './areas/orders'
import { createPlanRoutes } from './areas/plan'
import { createPlanDesks } from './areas/plan_desks'
import { createPlanNoteRoutes } from './areas/plan_notes'
import { createPreferences } from './areas/preferences'
import { createReportRoutes } from './areas/reports'
import { createThemeBook } from './areas/theme_book'
import { createThemeRoutes } from './areas/themes'
import { createTodoBook } from './areas/todo_book'
import { createTodoRoutes } from './areas/todos'
import { createVoiceRoutes } from './areas/voice'
import { createWorkbenchRoutes } from './areas/workbench'
import type { Logins } from './logins'
import { createRouter } from './router'

export interface SampleSize {
  readonly reminders: number
  /** Whether plan items send a reminder at their time. */
  readonly calendar: boolean
}

/** Everything behind the login, with its sample data as on the first day. */
export function startAreas(now: () => number, logins: Logins, { reminders, calendar }: SampleSize) {
  const preferences = createPreferences()
  const inbox = createInbox({ now, size: reminders, preferences })
  const plans = createPlanDesks(now, inbox, calendar)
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
