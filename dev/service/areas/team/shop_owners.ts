/*
 * Holds a map in memory from shop code to personnel numbers, which lasts as long as the routes
 * that share it. The first number in a list is the main person if one was chosen, so the order
 * carries meaning. The routes that show or save owners call `companyIn` first to settle the
 * company and the caller's right to it. Saving with dispatch also gives waiting tasks to the main
 * persons just saved, through the task store.
 */
import { nonBlank, validEntries, obj, str } from '../../../../src/core/tools/readers'
import { seesAll } from '../../calls'
import type { Call } from '../../calls'
import { COMPANIES, companyOf } from '../../data/companies'
import type { Company } from '../../data/companies'
import { workersOf } from '../../data/staff'
import { Refusal } from '../../router'
import type { Routes } from '../../router'
import { DAY } from '../../time'
import type { TodoStore } from '../tasks/todo_store'

/** The company whose list of shops isn't available. */
const UNLISTED = 'SH02'
/** A former employee of that company who is still listed as in charge of a shop. */
const LEFT = { personNo: 'YF5090', name: '郑远' }

/** Who is in charge of which shop (店铺负责人). The third shop of a company has no owner yet. */
export function createShopOwnerRoutes(now: () => number, todos: TodoStore): Routes<Call> {
  const owners = new Map(
    COMPANIES.flatMap((company) =>
      company.shops.map(({ code }, at): [string, readonly string[]] => {
        const people = workersOf(company.id).map(({ personNo }) => personNo)
        // Has to come before the general rule, which would give this shop a plain slice of the
        // staff without the former employee.
        if (company.id === UNLISTED && at === 0) return [code, [...people, LEFT.personNo]]
        // The position picks the people: shop 0 gets staff 0 and 1, shop 1 gets staff 1 and 2,
        // shop 2 gets nobody, and shop 3 gets staff 1 and 2 again. A company with fewer staff gets
        // shorter lists.
        return [code, at % 3 === 2 ? [] : people.slice(at % 2, (at % 2) + 2)]
      }),
    ),
  )

  function companyIn({ viewer, query }: Call): Company {
    const company = companyOf(query.get('company'))
    // A branch boss passes only for their own company, and head office only if `seesAll` agrees.
    // An unknown company gets the same refusal as a forbidden one.
    const isBoss = viewer.role === 'branch_boss' && company?.id === viewer.company
    if (!company || !(isBoss || (viewer.role === 'hq' && seesAll(viewer))))
      throw new Refusal(403, '店铺负责人只对总部和分公司老板开放')
    return company
  }

  const shopWire = (company: Company, { code, name }: Company['shops'][number]) => {
    // A shop without an entry is treated like one with an empty list, so its `primary` is null.
    const chosen = owners.get(code) ?? []
    // The former employee is added to the staff so that the number still finds a name, marked as
    // not valid. The `owners` follow the order of the staff list and not the stored order, so
    // `is_primary` is what identifies the main person.
    return {
      shop_code: code,
      shop_name: name,
      in_list: company.id !== UNLISTED,
      primary: chosen[0] ?? null,
      owners: [...workersOf(company.id), LEFT]
        .filter(({ personNo }) => chosen.includes(personNo))
        .map(({ personNo, name: person }) => ({
          person_no: personNo,
          name: person,
          valid: personNo !== LEFT.personNo,
          is_primary: personNo === chosen[0],
        })),
    }
  }

  /** Saves who is in charge. Returns the id of the main person for each shop that has one. */
  function save({ body }: Call, company: Company): Map<string, number> {
    const first = new Map<string, number>()
    for (const item of validEntries(body.items, obj)) {
      const code = nonBlank(item.shop_code)
      const people = validEntries(item.person_nos, str)
      // The main person must be on the current staff of this company. Any other number counts as
      // no choice, which is accepted only if at most one person is listed.
      const primary = workersOf(company.id).find(({ personNo }) => personNo === item.primary)
      if (!code || !company.shops.some((shop) => shop.code === code))
        throw new Refusal(422, '这家公司没有这家店')
      if (people.length > 1 && !primary) throw new Refusal(422, '请指定主负责人')
      const rest = people.filter((person) => person !== primary?.personNo)
      // The main person moves to the front without being repeated: A, B, C with B as the main
      // person is stored as B, A, C. They are added even if the list of people didn't name them.
      // An empty list without a main person clears the shop.
      owners.set(code, primary ? [primary.personNo, ...rest] : people)
      if (primary) first.set(code, primary.id)
    }
    return first
  }

  return {
    'GET /api/admin/companies': ({ viewer }) =>
      COMPANIES.filter(({ id }) => seesAll(viewer) || id === viewer.company).map(
        ({ id, name }) => ({ id, name }),
      ),

    'GET /api/admin/shop-owners': (call) => {
      const company = companyIn(call)
      return {
        shops_ok: company.id !== UNLISTED,
        shops_message:
          company.id === UNLISTED ? '店铺清单暂时取不到，已配置的负责人照常列出。' : '',
        shops: company.shops.map((shop) => shopWire(company, shop)),
        people: workersOf(company.id).map(({ personNo, name }) => ({ person_no: personNo, name })),
      }
    },

    // The real service counts the shops without an owner every night. The count is therefore
    // available even if the list of shops isn't.
    'GET /api/plan/shop-owner/gaps': ({ viewer, query }) => {
      const company = companyOf(query.get('company'))
      if (!company || !seesAll(viewer)) throw new Refusal(403, '没有权限查看这家公司')
      // A missing entry and an empty list both count as having no owner.
      const alone = company.shops.filter(({ code }) => !owners.get(code)?.length)
      const waiting = todos.open(viewer).filter(({ owner, shop, createdAt }) => {
        // A task without a shop has no code to compare, so it matches none of these shops and
        // isn't counted.
        const isAlone = alone.some(({ code }) => code === shop?.code)
        return isAlone && owner === null && createdAt > now() - 7 * DAY
      })
      return {
        company: { id: company.id, name: company.name },
        shops_ok: true,
        shops_without_owner: alone.length,
        unassigned_7d: waiting.length,
      }
    },

    'PUT /api/admin/shop-owners': (call) => {
      // Arguments are evaluated first, so `companyIn` can refuse the caller before `save` changes
      // the map.
      save(call, companyIn(call))
      return { ok: true }
    },

    'PUT /api/admin/shop-owners/with-dispatch': (call) => {
      const first = save(call, companyIn(call))
      // Only shops given a main person in this request take part. A shop saved with a single
      // person and no `primary` is stored but gets no tasks here.
      const free = todos
        .open(call.viewer)
        .filter(({ owner, shop }) => owner === null && shop && first.has(shop.code))
      // The right to assign is asked for beforehand, so tasks the viewer may not assign never
      // reach `act` and count as skipped: 8 free and 6 ready give 6 and 2. The list is complete
      // before the loop starts, so assigning doesn't alter what is still to come.
      const ready = free.filter((todo) => todos.mayDo(call.viewer, todo, 'assign'))
      for (const { id, shop } of ready)
        todos.act(call.viewer, String(id), 'assign', { owner_id: first.get(shop?.code ?? '') })
      return {
        dispatch: { assigned: ready.length, skipped: free.length - ready.length, failed: 0 },
      }
    },
  }
}
