import { count, lookup, str } from '../../src/core/tools/readers'
import type { Rec } from '../../src/core/tools/readers'
import { draftOf } from './areas/messages/history'
import type { Draft } from './areas/messages/history'
import type { Inbox } from './areas/messages/inbox'
import { SHOP_KINDS } from './areas/messages/reminder_kinds'
import { viewerOf } from './calls'
import { companyOf, COMPANIES } from './data/companies'
import type { Person } from './data/people'
import type { Random } from './data/random'
import { personOf } from './data/staff'

const COUNT_MAX = 500

export interface RemindDeps {
  readonly inbox: () => Inbox
  readonly random: Random
  /** The person who logged in last. Reminders are about their company by default. */
  readonly person: () => Person | null
}

/**
 * Sends `count` sample reminders to a `person` or a `company`, and returns the reminders' ids. All
 * other fields override the sample's.
 */
export const createRemind =
  ({ inbox, random, person }: RemindDeps) =>
  (options: Rec = {}): number[] => {
    const { person: key, company: code, count: wanted, ...fields } = options
    const receiver = personOf(key)
    const company =
      companyOf(str(code) ?? receiver?.company ?? person()?.company) ?? random.pick(COMPANIES)

    const priority = fields.level === 'urgent' ? { priority: 'high' } : {}
    return Array.from({ length: Math.min(count(wanted) || 1, COUNT_MAX) }, () => {
      const sample = draftOf(random, random.pick(SHOP_KINDS), company, random.pick(company.shops))
      const body = lookup(fields, 'title') === undefined ? sample.body : ''
      return inbox().deliver({ ...sample, body, ...priority, ...fields } as Draft, {
        to: receiver && viewerOf(receiver.role, receiver.company).key,
        extra: fields,
      })
    })
  }
