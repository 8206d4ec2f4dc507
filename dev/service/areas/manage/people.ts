/*
 * Lists people with their account state, and manages the grants that let some of them upload
 * orders. The list of people is built once, and the grants live in one map in memory that the
 * routes change and `mayUpload` reads, so a grant or its removal counts from the next check on.
 * Each route gets its people through `visible`, which refuses other roles and limits a branch boss
 * to their own company.
 */
import { seesAll } from '../../calls'
import type { Call, Viewer } from '../../calls'
import { COMPANIES } from '../../data/companies'
import type { Person } from '../../data/people'
import { createRandom, seedOf } from '../../data/random'
import { teamOf } from '../../data/staff'
import { notFound, Refusal } from '../../router'
import type { Routes } from '../../router'
import { DAY, HOUR, stamp } from '../../time'

interface Grant {
  readonly by: string
  readonly at: string
}

/** Everybody with an account, and who may upload orders. */
export function createPeople(now: () => number) {
  // The sample times are counted back from this fixed moment, so they stay the same from one
  // request to the next; only new grants use the current time.
  const started = now()
  const everybody = COMPANIES.flatMap(({ id }) => teamOf(id))
  const hasLeft = ({ personNo }: Person) => personNo === 'CX3033'
  /** Whether the person's account hasn't been activated yet. */
  const isNew = ({ role }: Person) => role === null

  // Two of every three operators start with a grant. The second `at` counts only those who are
  // left: the first got the grant 4 * 9 = 36 days before the start, the next 45 days before.
  const grants = new Map(
    everybody
      .filter(({ role }) => role === 'operator')
      .filter((_, at) => at % 3 !== 2)
      .map(({ id }, at): [number, Grant] => [
        id,
        { by: at === 0 ? '' : '沈书岚', at: stamp(started - (at + 4) * 9 * DAY) },
      ]),
  )

  function visible({ viewer }: { readonly viewer: Viewer }) {
    if (!seesAll(viewer) && viewer.role !== 'branch_boss')
      throw new Refusal(403, '人员只对总部和分公司老板开放')
    return everybody.filter(({ company }) => seesAll(viewer) || company === viewer.company)
  }

  const companyOf = (person: Person) => ({
    company_id: person.company,
    company_name: COMPANIES.find(({ id }) => id === person.company)?.name ?? null,
  })
  // An account that isn't activated yet is 'active' here too; the list reports that separately, as
  // `pending`.
  const stateOf = (person: Person) => (hasLeft(person) ? 'disabled' : 'active')

  // Searches only the people the viewer may see, so somebody in another company gives a branch
  // boss the same "not found" as an unknown id.
  function granting(call: Call, id: string) {
    const person = visible(call).find((each) => String(each.id) === id)
    if (!person) throw notFound()
    return person
  }

  const routes: Routes<Call> = {
    'GET /api/admin/persons': (call) => {
      const company = call.query.get('company_id')
      return {
        items: visible(call)
          .filter((person) => company === null || person.company === company)
          .map((person) => ({
            id: person.id,
            person_no: person.personNo,
            name: person.name,
            status: stateOf(person),
            pending: isNew(person),
            ...companyOf(person),
            email: isNew(person) ? null : `${person.personNo.toLowerCase()}@lanhe.example`,
            last_seen_at: isNew(person)
              ? null
              : stamp(started - createRandom(seedOf(person.personNo)).integer(0, 90) * HOUR),
            roles: person.role === null ? [] : [{ role: person.role, company_id: person.company }],
          })),
      }
    },

    'GET /api/orderupload/grants': (call) => ({
      items: visible(call)
        .filter(({ role }) => role === 'operator' || role === 'service')
        .map((person) => {
          // The first sample grant has an empty `by`. The `||` below turns that into null, while
          // `granted` stays true.
          const grant = grants.get(person.id)
          return {
            person_id: person.id,
            person_no: person.personNo,
            name: person.name,
            ...companyOf(person),
            status: stateOf(person),
            granted: grant !== undefined,
            granted_by_name: grant?.by || null,
            granted_at: grant?.at ?? null,
          }
        }),
    }),

    'POST /api/orderupload/grants/:id': (call, id) => {
      const person = granting(call, id)
      if (hasLeft(person)) throw new Refusal(409, '账号已停用')
      // Granting again changes nothing: the first grant keeps its name and time, and the reply
      // says `changed: false`.
      const changed = !grants.has(person.id)
      if (changed) grants.set(person.id, { by: call.session.person.name, at: stamp(now()) })
      return { changed }
    },
    'DELETE /api/orderupload/grants/:id': (call, id) => ({
      changed: grants.delete(granting(call, id).id),
    }),
  }

  return {
    routes,
    /** Bosses and head office may always upload; others need a grant. */
    mayUpload: ({ role, self }: Viewer) =>
      role === 'hq' || role === 'branch_boss' || grants.has(self.id),
  }
}
