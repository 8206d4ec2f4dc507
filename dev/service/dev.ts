import { count, int } from '../../src/core/tools/readers'
import type { Rec } from '../../src/core/tools/readers'
import type { Amounts } from './area'
import { tokenOf } from './areas/login/auth'
import { sampleFile } from './areas/orders/sample_workbook'
import type { Updates } from './areas/updates/updates'
import type { OpenCall, LoggedRequest } from './calls'
import { personOf } from './data/staff'
import { faultOf } from './faults'
import type { createFaults } from './faults'
import type { Logins } from './logins'
import { Refusal } from './router'
import type { Routes } from './router'
import { MINUTE } from './time'

export interface DevRoutesDeps {
  readonly logins: Logins
  readonly faults: ReturnType<typeof createFaults>
  readonly log: LoggedRequest[]
  readonly updates: Updates
  readonly remind: (fields: Rec) => number[]
  /** `size` is the number of reminders, or null for the usual number. */
  readonly reset: (size: number | null, amounts: Amounts) => void
}

const someone = (key: unknown) => {
  const person = personOf(key)
  if (!person)
    throw new Refusal(
      422,
      "person must be hq, boss, operator, service, admin, none or a colleague's name",
    )
  return person
}

export const amountsOf = (fields: Rec): Amounts => ({
  person: someone(fields.person ?? 'operator'),
  tasks: count(fields.tasks),
  pool: count(fields.pool),
  lists: count(fields.lists),
  rows: count(fields.rows),
  alerts: count(fields.alerts),
  orderWait: int(fields.order_wait) ?? MINUTE,
  assignFlow: fields.assign_flow !== false,
})

/** Routes for tests and for curl. The real service has none of them. */
export const createDevRoutes = (deps: DevRoutesDeps): Routes<OpenCall> => ({
  /** Returns a token without a login in the browser. */
  'POST /dev/login': ({ body }) => tokenOf(deps.logins.begin(someone(body.person), '测试')),

  'POST /dev/expire': ({ body }) => {
    deps.logins.endAll(body.person === undefined ? null : someone(body.person))
  },

  'POST /dev/faults': ({ body }) => deps.faults.add(faultOf(body)),

  'GET /dev/faults': () => ({ held: deps.faults.held() }),

  'DELETE /dev/faults': () => deps.faults.clear(),

  /** Recreates the sample data. Logins and faults stay. */
  'POST /dev/reset': ({ body }) => deps.reset(int(body.messages), amountsOf(body)),

  'POST /dev/remind': ({ body }) => ({ ids: deps.remind(body) }),

  /** Publishes a client update. Returns the settings with which a client accepts it. */
  'POST /dev/release': ({ body, origin }) => deps.updates.publish(body, origin),

  'DELETE /dev/release': () => deps.updates.withdraw(),

  /** An order file of a shop, to try the upload with. */
  'GET /dev/orders/:shop': ({ query }, shop) => sampleFile(shop, query),

  'GET /dev/log': () => ({ items: deps.log }),

  'DELETE /dev/log': () => {
    deps.log.length = 0
  },
})
