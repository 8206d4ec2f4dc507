import type { Call, Viewer } from './calls'
import type { Person } from './data/people'
import type { Logins } from './logins'
import type { Routes } from './router'

/** Options for sample data that differ from an ordinary day, mostly to try long lists. */
export interface Amounts {
  /** The person who gets the additional `tasks`. Their company gets the `pool` and the `lists`. */
  readonly person: Person
  /** Additional open tasks of this person. */
  readonly tasks: number
  /** Additional tasks without an owner, in this person's company. */
  readonly pool: number
  /** Number of daily lists of this person's company; 0 for the usual number. */
  readonly lists: number
  /** Number of rows in each of today's lists of this company; 0 for the usual number. */
  readonly rows: number
  /** Reminders from the analysis site, in all companies together; 0 for the usual number. */
  readonly alerts: number
  /** Milliseconds that the data centre takes to process an order file. */
  readonly orderWait: number
  /**
   * Whether tasks can be assigned to people. If not, the client's side menu lacks tasks and
   * messages.
   */
  readonly assignFlow: boolean
}

/** The clock, logins and options with which an area creates its sample data. */
export interface AreaContext {
  readonly now: () => number
  readonly logins: Logins
  /** Number of reminders in the inbox at the start, without those that other areas add. */
  readonly reminders: number
  readonly amounts: Amounts
  /** Whether plan items send a reminder at their time. */
  readonly calendar: boolean
  /** Returns what another area offers; starts that area first if necessary. */
  readonly use: <Offered extends Started>(area: Area<Offered>) => Offered
}

export interface Started {
  readonly routes: Routes<Call>
  /** Carries out what is due, such as sending reminders. Runs before requests that need a login. */
  readonly settle?: (viewer: Viewer) => void
}

/** Creates an area. Exported as `area` by the file `area.ts` in the area's folder. */
export type Area<Offered extends Started = Started> = (context: AreaContext) => Offered
