/** A piece of work, whole or split into rows, as the service keeps it. */
import type { Rec } from '../../../../src/core/tools/readers'
import type { Shop } from '../../data/companies'
import type { Colleague } from '../../data/staff'

export type Status = 'open' | 'in_progress' | 'blocked' | 'check' | 'done' | 'dropped'
export type Tier = 'must' | 'week' | 'info'

/** What has to be told when the work is handled, besides a note. */
export interface Asks {
  /** A record of how the customer was reached: whole for one who has gone, short for early signs. */
  readonly recall?: 'churn' | 'cliff' | 'no_order' | 'decline'
  readonly outcome?: true
  readonly clearance?: true
}

export interface Todo {
  readonly id: number
  readonly title: string
  readonly detail: string
  readonly module: string
  readonly tier: Tier
  readonly source: 'oa' | 'chat' | 'biz'
  /** The assistant's answer that it was made of. */
  readonly answer?: number | null
  /** An order that the AI wrote. */
  readonly ai: boolean
  readonly asks: Asks
  /** The source system has to confirm what was changed there. */
  readonly confirmed: boolean
  /** Says which answers its rows take. */
  readonly category: string
  readonly company: string
  readonly shop: Shop | null
  readonly customer: string | null
  readonly due: string | null
  readonly createdAt: number
  readonly createdBy: Colleague
  readonly parent: number | null
  /** Where the analysis site shows what it is about. */
  readonly link: string | null
  readonly rows: TodoRow[]
  owner: Colleague | null
  /** A boss has to approve it before anybody may claim it. */
  unapproved: boolean
  status: Status
  /** What waits for acceptance: the work, or that it isn't done. */
  checking: 'submit' | 'drop' | null
  /** Handed in, and not yet confirmed by the source system. */
  syncing: boolean
  closedBy: 'done' | 'accept' | 'drop' | 'source' | 'system' | null
  updatedAt: number
  readonly trail: Rec[]
}

/** One customer, product or shop of a task that is handled row by row. */
export interface TodoRow {
  readonly key: string
  readonly shop: Shop | null
  readonly columns: Rec
  readonly rule: string
  readonly action: string
  readonly asks: Asks
  /** Null: whoever owns the task. */
  owner: Colleague | null
  status: Exclude<Status, 'blocked'>
  /** Rises with each answer, so that nobody answers what somebody else has just changed. */
  revision: number
  result: string
  /** A decision or follow-up on a product, as it was sent. */
  answer: Rec
  handler: Colleague | null
  handledAt: number | null
  acceptor: Colleague | null
  acceptedAt: number | null
}

/** People gave it to each other; all else came out of the data. */
export const isManual = ({ source }: Todo) => source !== 'biz'

export const isEnded = ({ status }: Pick<Todo | TodoRow, 'status'>) =>
  status === 'done' || status === 'dropped'
