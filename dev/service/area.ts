import type { Call, Viewer } from './calls'
import type { Person } from './data/people'
import type { Logins } from './logins'
import type { Routes } from './router'

/** More work than on an ordinary day, to try screens with long lists. */
export interface Amounts {
  /** Who has it, or whose company. */
  readonly person: Person
  /** Open tasks of their own. */
  readonly tasks: number
  /** Tasks that nobody has taken yet. */
  readonly pool: number
  /** How many daily lists their company has today, and how many rows each; 0 for the usual. */
  readonly lists: number
  readonly rows: number
  /** Reminders of the analysis site, in all companies; 0 for the usual. */
  readonly alerts: number
  /** How long the data centre takes for an order file, in milliseconds. */
  readonly orderWait: number
  /** Whether the service hands work to people at all. */
  readonly assignFlow: boolean
}

/** What every area begins its sample day with. */
export interface Day {
  readonly now: () => number
  readonly logins: Logins
  /** How many reminders the inbox holds at first. */
  readonly reminders: number
  readonly amounts: Amounts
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
