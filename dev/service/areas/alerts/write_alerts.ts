/*
 * Turns the templates of `ALERT_KINDS` into tasks with filled texts and rows. The outer loop deals
 * reminders to the companies in turn and chooses a kind for each; `write` then draws the details
 * from the random source of that company. The order of these draws matters, as each one moves the
 * source on and so changes what follows.
 */
import type { Amounts } from '../../area'
import { COMPANIES } from '../../data/companies'
import type { Company } from '../../data/companies'
import { createFiller } from '../../data/filler'
import { createRandom, seedOf } from '../../data/random'
import { colleagueOf } from '../../data/staff'
import { dayOf, HOUR, MINUTE, momentOf } from '../../time'
import { cellsOf, newRow, newTodo } from '../tasks/samples/blank'
import type { Status } from '../tasks/todo'
import { ALERT_KINDS } from './alert_kinds'

/**
 * The position in the list is added, so reminder 5 has the id 60005.
 */
const FIRST_ID = 60_000
const ROWS_MAX = 24
/**
 * `open` is listed twice, so it is drawn for about half of the reminders.
 */
const STATES: readonly Status[] = ['open', 'open', 'in_progress', 'blocked']

/** Creates one reminder of each kind for each company, or `alerts` reminders in total. */
export function writeAlerts(now: number, { alerts }: Amounts) {
  // With a source for each company, seeded by its id, the draws for one company don't shift those
  // of another.
  const randoms = new Map(COMPANIES.map(({ id }) => [id, createRandom(seedOf(`${id}alerts`))]))

  function write(company: Company, kindAt: number, at: number) {
    const kind = ALERT_KINDS[kindAt % ALERT_KINDS.length]
    const random = randoms.get(company.id)
    if (!kind || !random) return []
    const shop = random.pick(company.shops)
    const members = random.integer(3, kind.most)
    const fill = createFiller(random, company, shop, { members: String(members) })
    // Counts back up to 60 hours from 06:30, or from now if it is earlier than that, so no
    // reminder comes from the future.
    const createdAt = Math.min(now, momentOf(dayOf(now), '06:30')) - random.integer(0, 60) * HOUR
    const todo = newTodo({
      id: FIRST_ID + at,
      title: `${fill(kind.title)}（${String(members)} 个）`,
      detail: fill(kind.detail),
      module: kind.module,
      source: 'biz',
      tier: random.happens(kind.urgent) ? 'must' : 'week',
      company: company.id,
      shop,
      link: kind.link,
      createdAt,
      createdBy: colleagueOf('branch_boss', company.id),
      owner: colleagueOf('operator', company.id),
      status: random.pick(STATES),
      updatedAt: Math.min(now, createdAt + random.integer(0, 300) * MINUTE),
      rows: Array.from({ length: Math.min(members, ROWS_MAX) }, (_, row) =>
        newRow({
          key: `${kind.key}-${String(row + 1)}`,
          columns: cellsOf(kind.columns, createFiller(random, company, shop)),
          rule: kind.key,
          action: kind.action,
        }),
      ),
    })
    return [todo]
  }

  const usual = COMPANIES.length * ALERT_KINDS.length
  // 0 stands for the usual number.
  return Array.from({ length: alerts || usual }, (_, at) => {
    const company = COMPANIES[at % COMPANIES.length]
    // A round gives each company one reminder. In the usual rounds its number is the kind. Later,
    // rounds 8 and 9 both give 11, which `write` wraps to kind 4 of 7.
    const round = Math.floor(at / COMPANIES.length)
    // If there are more reminders than usual, some kinds appear more often than others.
    const kindAt = at < usual ? round : Math.floor((round * round) / 7) + (round % 3)
    return company ? write(company, kindAt, at) : []
  }).flat()
}
