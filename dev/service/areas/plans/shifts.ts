/*
 * Records who handed a shift over to whom, in one in-memory list for all companies. Sample
 * handovers are added when the routes are created, through the same `add` helper that the POST
 * route uses. Reading filters the list by the viewer's company unless the viewer may see all, and
 * writing takes the company and the sender from the viewer.
 */
import { addDays, isoDate } from '../../../../src/core/tools/days'
import { nonBlank, str } from '../../../../src/core/tools/readers'
import { seesAll } from '../../calls'
import type { Call } from '../../calls'
import { COMPANIES, companyName } from '../../data/companies'
import { colleagueFrom, teamOf, workersOf } from '../../data/staff'
import type { Colleague } from '../../data/staff'
import { Refusal } from '../../router'
import type { Routes } from '../../router'
import { dayOf, momentOf, stamp } from '../../time'

interface Handover {
  readonly id: number
  readonly company_id: string
  readonly company_name: string
  readonly day: string
  readonly shift: string
  readonly from_person: Colleague
  readonly to_person: Colleague
  readonly handover_at: string
  readonly note: string
}

const SAMPLES = [
  [-2, '早班', '14:00', '两单破损退款还在等客户补照片。'],
  [-1, '晚班', '21:30', ''],
] as const

/** Shift handovers, listed per company. */
export function createShiftRoutes(now: () => number): Routes<Call> {
  let lastId = 900
  const handovers: Handover[] = []
  // Callers can't pass the company's name, which is looked up from its id. New entries go to the
  // front, so the list runs from the latest added to the earliest.
  const add = (fields: Omit<Handover, 'id' | 'company_name'>) => {
    const added = { id: (lastId += 1), company_name: companyName(fields.company_id), ...fields }
    handovers.unshift(added)
    return added
  }

  for (const { id: company_id } of COMPANIES) {
    const [first, second] = workersOf(company_id).map(colleagueFrom)
    // A handover needs two people, so a company with fewer than two workers gets no samples.
    if (!first || !second) continue
    // The samples run from older to newer. As `add` puts each at the front, yesterday's ends up
    // above that of two days ago.
    for (const [days, shift, clock, note] of SAMPLES) {
      const day = addDays(dayOf(now()), days)
      const handover_at = stamp(momentOf(day, clock))
      add({ company_id, day, shift, from_person: first, to_person: second, handover_at, note })
    }
  }

  return {
    'GET /api/plan/shifts': ({ viewer }) => ({
      items: handovers.filter(({ company_id }) => seesAll(viewer) || company_id === viewer.company),
    }),

    'GET /api/plan/shifts/people': ({ viewer }) => ({
      items: teamOf(viewer.company)
        .filter(({ id }) => id !== viewer.self.id)
        .map(colleagueFrom),
    }),

    'POST /api/plan/shifts': ({ viewer, body }) => {
      const day = isoDate(body.day)
      const shift = nonBlank(body.shift)
      // The recipient is searched only in the viewer's own team, so an id from another company is
      // refused with 422 like an unknown one.
      const to = teamOf(viewer.company).find(({ id }) => id === body.to_person_id)
      if (!day || !shift || shift.length > 16) throw new Refusal(422, '日期和班次要写全')
      if (!to) throw new Refusal(422, '接交人不在本公司')
      // `from_person` is the viewer, whatever the body says. The handover time is the text sent,
      // or the current time if there is none.
      return add({
        company_id: viewer.company,
        day,
        shift,
        from_person: viewer.self,
        to_person: colleagueFrom(to),
        handover_at: str(body.handover_at) ?? stamp(now()),
        note: str(body.note) ?? '',
      })
    },
  }
}
