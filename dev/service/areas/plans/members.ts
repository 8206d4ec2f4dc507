/*
 * Lets people in charge read the plan items and daily notes of their staff and add items for them.
 * Each route for one member turns the id into a viewer for that member and then uses the same
 * stores as the member's own routes, so an added item shows up in the member's plan. Both the list
 * and the lookups pass through `membersOf`, which decides who may see whom.
 */
import { seesAll, viewerOf } from '../../calls'
import type { Call, Viewer } from '../../calls'
import { colleagueFrom, staffOf } from '../../data/staff'
import { notFound, Refusal } from '../../router'
import type { Routes } from '../../router'
import { isDayBetween } from '../../time'
import type { DayNotes } from './day_notes'
import type { PlanStores } from './plan_stores'
import { newTask, taskWire } from './plan_wire'

export interface MemberDeps {
  readonly now: () => number
  readonly stores: PlanStores
  readonly notes: DayNotes
}

/** The plans of a team's members, for bosses, head office and administrators. */
export function createMemberRoutes({ now, stores, notes }: MemberDeps): Routes<Call> {
  function membersOf(viewer: Viewer) {
    if (!seesAll(viewer) && viewer.role !== 'branch_boss') throw new Refusal(403, '没有权限查看')
    return staffOf(seesAll(viewer) ? null : viewer.company)
  }

  // Searches only the staff that this viewer may see, so the id of someone outside it gives 404,
  // just like an unknown id. Text that isn't a number becomes NaN, which equals no id.
  function memberOf(viewer: Viewer, id: string) {
    const member = membersOf(viewer).find((each) => each.id === Number(id))
    if (!member) throw notFound()
    return viewerOf(member.role, member.company, colleagueFrom(member))
  }

  // When an item is added, `assigned_by` follows the fields from `newTask`, so it's always the
  // person who sends the request.
  return {
    'GET /api/plan/admin/members': ({ viewer }) => ({
      items: membersOf(viewer).map(({ id, personNo, name, company }) => ({
        id,
        person_no: personNo,
        name,
        company_id: company,
        followed: false,
      })),
    }),

    'GET /api/plan/admin/members/:id/tasks': ({ viewer, query }, id = '') => {
      const member = memberOf(viewer, id)
      return {
        items: stores
          .storeOf(member)
          .tasks.filter(({ plan_date }) =>
            isDayBetween(plan_date, query.get('from'), query.get('to')),
          )
          .map((task) => ({ ...taskWire(task, now()), owner: member.self })),
      }
    },

    'GET /api/plan/admin/members/:id/daily': ({ viewer, query }, id = '') =>
      notes.between(memberOf(viewer, id), query),

    'POST /api/plan/admin/members/:id/tasks': ({ viewer, body }, id = '') =>
      taskWire(
        stores.add(stores.storeOf(memberOf(viewer, id)), {
          ...newTask(body),
          assigned_by: viewer.self,
        }),
        now(),
      ),
  }
}
