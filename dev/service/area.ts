import type { Call, Viewer } from './calls'
import type { Logins } from './logins'
import type { Routes } from './router'

/** What every area begins its sample day with. */
export interface Day {
  readonly now: () => number
  readonly logins: Logins
  /** How many reminders the inbox holds at first. */
  readonly reminders: number
  /** Whether plan items send a reminder at their time. */
  readonly calendar: boolean
  /** What another area offers; it is started first if need be. */
  readonly use: <Offered extends Started>(area: Area<Offered>) => Offered
}

export interface Started {
  readonly routes: Routes<Call>
  /** Runs before each answer: what has become due by now happens. */
  readonly settle?: (viewer: Viewer) => void
}

/** A folder in `areas` has an `area.ts` that exports one of these under the name `area`. */
export type Area<Offered extends Started = Started> = (day: Day) => Offered
