/**
 * Half a year of sample reminders for all five companies. The same time and count always give the
 * same reminders.
 */
import { COMPANIES } from '../../data/companies'
import type { Company, Shop } from '../../data/companies'
import { createFiller, pickColleagues } from '../../data/filler'
import { createRandom } from '../../data/random'
import type { Random } from '../../data/random'
import { DAY, dayOf, HOUR, MINUTE, momentOf } from '../../time'
import { COMPANY_KINDS, GROUP_KINDS, SHOP_KINDS } from './reminder_kinds'
import type { Kind } from './reminder_kinds'

const HISTORY_DAYS = 180

/** The content of a reminder, without its id, times and read marks. */
export interface Draft {
  readonly category: string
  readonly group: string
  readonly domain: string
  readonly audience: string
  readonly source: string
  readonly source_name: string
  readonly level: string
  readonly priority: string
  readonly title: string
  readonly body: string
  readonly link: string
  readonly company_id: string
  readonly company_name: string | null
  readonly shop_code: string | null
  readonly shop_name: string | null
  readonly read_aloud: boolean
  readonly responsible_names: readonly string[]
}

export interface SampleReminder {
  readonly at: number
  /** Reminders with the same number are folded into one row. */
  readonly fold: number
  readonly unread: boolean
  readonly draft: Draft
}

/** Creates a reminder about `shop`, or else about `company`, or else about the whole group. */
export function draftOf(
  random: Random,
  kind: Kind,
  company: Company | null,
  shop: Shop | null,
): Draft {
  const fill = createFiller(random, company, shop)
  return {
    ...kind,
    title: fill(kind.title),
    body: fill(kind.body),
    company_id: company?.id ?? '*',
    company_name: company?.name ?? null,
    shop_code: shop?.code ?? null,
    shop_name: shop?.name ?? null,
    read_aloud: !kind.body.includes('{money}'),
    responsible_names: pickColleagues(random),
  }
}

/**
 * Chooses a kind of reminder at random and returns a function that writes one. `only` restricts it
 * to a company.
 */
function anyDraft(random: Random, only: Company | null): () => Draft {
  const share = random.next()
  if (share < 0.06 && !only) {
    const kind = random.pick(GROUP_KINDS)
    return () => draftOf(random, kind, null, null)
  }
  const company = only ?? random.pick(COMPANIES)
  if (share < 0.3) {
    const kind = random.pick(COMPANY_KINDS)
    return () => draftOf(random, kind, company, null)
  }
  const shop = random.pick(company.shops)
  const kind = random.pick(SHOP_KINDS)
  return () => draftOf(random, kind, company, shop)
}

/** Moves times before 8:00 to the evening before, as nobody works at night. */
function workingHour(at: number) {
  const sinceMidnight = at - momentOf(dayOf(at))
  return sinceMidnight < 8 * HOUR ? at - sinceMidnight - 4 * HOUR - sinceMidnight / 4 : at
}

const isUnread = (random: Random, age: number) => random.happens(age < DAY ? 0.7 : 0.012)

/** An urgent reminder for each company, so that the first popup has something to show. */
const latestOf = (random: Random, now: number): SampleReminder[] =>
  COMPANIES.map((company, place) => {
    const kind = random.pick(SHOP_KINDS.filter(({ level }) => level === 'urgent'))
    const draft = draftOf(random, kind, company, random.pick(company.shops))
    return { at: now - 5 * MINUTE + place, fold: -place - 1, unread: true, draft }
  })

/** Creates `count` reminders, oldest first. */
export function writeHistory(now: number, count: number): SampleReminder[] {
  const random = createRandom(20_260)
  const reminders = latestOf(random, now).slice(0, count)
  for (let fold = 1; reminders.length < count; fold += 1) {
    const start = workingHour(now - 5 * MINUTE - random.next() * HISTORY_DAYS * DAY)
    const write = anyDraft(random, null)
    const size = random.happens(0.22) ? random.integer(2, 6) : 1
    for (let at = 0; at < size && reminders.length < count; at += 1) {
      const moment = start - at * 7 * MINUTE
      reminders.push({
        at: moment,
        fold,
        unread: isUnread(random, now - moment),
        draft: write(),
      })
    }
  }
  return reminders.sort((one, other) => one.at - other.at)
}
