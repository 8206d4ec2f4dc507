/** Tasks as the service stores them. A task can be split into rows. */
import type { Rec } from '../../../../src/core/tools/readers'
import type { Shop } from '../../data/companies'
import type { Colleague } from '../../data/staff'

export type Status = 'open' | 'in_progress' | 'blocked' | 'check' | 'done' | 'dropped'
export type Tier = 'must' | 'week' | 'info'

/** Details that have to be reported when the work is handled, besides a note. */
export interface Asks {
  /**
   * Why the customer has to be won back (召回). `churn` requires a full record of the attempt, the
   * other reasons a short one.
   */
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
  /** The id of the assistant's answer that the task was created from. */
  readonly answer?: number | null
  /** Whether the AI wrote the task. */
  readonly ai: boolean
  readonly asks: Asks
  /** Whether the source system has to confirm submitted work before it can be accepted. */
  readonly confirmed: boolean
  /** Set if the rows have a special form, such as for decisions on products. */
  readonly category: string
  readonly company: string
  readonly shop: Shop | null
  readonly customer: string | null
  readonly due: string | null
  readonly createdAt: number
  readonly createdBy: Colleague
  readonly parent: number | null
  /** The page of the analysis site with the details. */
  readonly link: string | null
  readonly rows: TodoRow[]
  owner: Colleague | null
  /** Set until the task is approved. Until then, nobody can claim it. */
  unapproved: boolean
  status: Status
  /** What waits for acceptance: the finished work, or a request to drop the task. */
  checking: 'submit' | 'drop' | null
  /** Set while submitted work waits for the source system's confirmation. */
  syncing: boolean
  closedBy: 'done' | 'accept' | 'drop' | 'source' | 'system' | null
  updatedAt: number
  readonly trail: Rec[]
}

/** A customer, product or shop in a task that is handled row by row. */
export interface TodoRow {
  readonly key: string
  readonly shop: Shop | null
  readonly columns: Rec
  readonly rule: string
  readonly action: string
  readonly asks: Asks
  /** Null if the row belongs to the task's owner. */
  owner: Colleague | null
  status: Exclude<Status, 'blocked'>
  /** Increases with each change, so that a person can't overwrite a colleague's change unseen. */
  revision: number
  result: string
  /** The decision or follow-up on a product, as the client sent it. */
  answer: Rec
  handler: Colleague | null
  handledAt: number | null
  acceptor: Colleague | null
  acceptedAt: number | null
}

/** Whether a person created the task. All others come from the companies' data. */
export const isManual = ({ source }: Todo) => source !== 'biz'

export const isEnded = ({ status }: Pick<Todo | TodoRow, 'status'>) =>
  status === 'done' || status === 'dropped'
