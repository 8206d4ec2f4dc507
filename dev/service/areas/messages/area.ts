/*
 * Joins the message features into one set of routes. They share one inbox and one set of
 * preferences, so these are created first; the inbox is also handed to the caller.
 */
import type { AreaContext } from '../../area'
import { createInbox } from './inbox'
import { createPreferences } from './preferences'
import { createReportRoutes } from './reports'
import { createVoiceRoutes } from './voice'

export function area({ now, reminders }: AreaContext) {
  const preferences = createPreferences()
  const inbox = createInbox({ now, size: reminders, preferences })
  return {
    inbox,
    routes: {
      ...preferences.routes,
      ...inbox.routes,
      ...createVoiceRoutes({ inbox, preferences }),
      ...createReportRoutes(now),
    },
  }
}
