/** Loads a week of plan items and daily notes of the user's subordinates. */
import { computed, reactive, shallowReactive, shallowRef } from 'vue'
import { addDays, mondayOf, shanghaiDate, weekOf } from '../../../../core/tools/days'
import { groupBy } from '../../../../core/tools/group_by'
import { createLoad, emptyReason } from '../../../base/model_kit/load'
import { failed, loaded, readResponse } from '../../../base/model_kit/load_result'
import { mapLimit } from '../../../base/model_kit/map_limit'
import { saveRows } from '../../../base/model_kit/save_rows'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { appFailureText } from '../../../base/requests/status_text'
import { isReadOnly, tdRoleOf } from '../../../base/roles'
import { weekNotesOf } from '../records/week_notes'
import type { NoteDay } from '../records/week_notes'
import type { DayRange, PlanApi } from '../shared/plan_api'
import { byDay } from '../shared/plan_task'
import {
  dayText,
  isLate,
  memberDays,
  membersOf,
  memberTasksOf,
  ownerText,
  planRate,
  stateOf,
} from './member_week'
import type { Member, MemberTask, MemberWeek, MemberWeeks } from './member_week'

/** How many subordinates are loaded at the same time. */
const CONCURRENCY = 8

export interface MembersDeps extends ScreenDeps {
  readonly plans: Pick<PlanApi, 'members' | 'memberTasks' | 'memberNotes'>
}

/**
 * The week load takes its scope from the loaded member list and the chosen Monday, so the list
 * must be there before any plans can be requested. Everything below that is derived from these two
 * loads and `state`, so a new total or filter needs no request of its own.
 */
export function createMembers(deps: MembersDeps) {
  const { plans, person, now } = deps
  const state = shallowReactive({
    /** The Monday of the chosen week; null follows the current week. */
    monday: null as string | null,
    chosen: null as number | null,
    opened: null as MemberTask | null,
  })
  /** Updated with each load, as the client stays open for days. */
  const today = shallowRef(shanghaiDate(0, now()))
  // Called at the start of each load. Assigning the same date string again triggers nothing in
  // Vue, so the computed values that depend on `today` are recalculated only when the date has
  // changed.
  const updateToday = () => void (today.value = shanghaiDate(0, now()))
  // While no week is chosen, this moves on to the next Monday as soon as `today` is updated past
  // Sunday.
  const monday = computed(() => state.monday ?? mondayOf(today.value))

  const members = createLoad({
    async ask() {
      updateToday()
      const response = await plans.members()
      return readResponse(
        response,
        (data) => {
          const others = membersOf(data).filter((each) => each.person_no !== person()?.person_no)
          // Puts members of the same company next to each other: company ids 1, 2, 1 don't stay
          // interleaved.
          return [...groupBy(others, ({ company_id }) => company_id).values()].flat()
        },
        (failure) => `下属名单：${appFailureText(failure)}`,
      )
    },
  })
  const people = computed(() => members.state.data ?? [])

  // The two requests run together and fail independently: if the notes can't be fetched, the plan
  // items are still shown. A failed half is null, with its reason beside it, whereas an empty list
  // means that the member has nothing in that week.
  async function weekOfMember(id: number, days: DayRange): Promise<MemberWeek> {
    const [tasks, notes] = await Promise.all([
      plans.memberTasks(id, days),
      plans.memberNotes(id, days),
    ])
    return {
      tasks: tasks.ok ? memberTasksOf(tasks.data).sort(byDay) : null,
      notes: notes.ok ? weekNotesOf(notes.data) : null,
      tasksFailure: tasks.ok ? '' : appFailureText(tasks),
      notesFailure: notes.ok ? '' : appFailureText(notes),
    }
  }

  const week = createLoad({
    // The ids are part of the scope, so a week belongs to the member list it was loaded for. Until
    // that list has loaded, the ids are empty.
    scope: () => ({ monday: monday.value, ids: people.value.map(({ id }) => id) }),
    async ask({ monday: first, ids }) {
      updateToday()
      const weeks = await mapLimit(ids, CONCURRENCY, (id) => weekOfMember(id, weekOf(first)))
      const allFailed = weeks.every(({ tasks, notes }) => tasks === null && notes === null)
      // `every` is true for an empty list, so `weeks[0]` is checked as well: a user without
      // subordinates gets an empty map, not a failure. If only some requests failed, the load
      // succeeds and the reasons stay with each member. The first member's reason stands for all.
      if (allFailed && weeks[0]) return failed(`下属计划：${weeks[0].tasksFailure}`)
      // Pairs each id with its result by position, which relies on `weeks` being in the order of
      // `ids`.
      return loaded<MemberWeeks>(new Map(ids.map((id, at) => [id, weeks[at] as MemberWeek])))
    },
  })

  // Has the same length and order as `people`, so that `rows` can match them by index; undefined
  // where a member's week isn't loaded.
  const weeks = computed(() => people.value.map(({ id }) => week.state.data?.get(id)))
  // Counts 0 for a week that is missing or failed. In `rows`, a null `total` is what tells this
  // apart from a member with nothing late.
  const lateOf = (of: MemberWeek | undefined) =>
    (of?.tasks ?? []).filter((task) => isLate(task, today.value)).length
  const rows = computed(() =>
    people.value.map((member, at) => ({
      member,
      /** Null if the plan items haven't loaded. */
      total: weeks.value[at]?.tasks?.length ?? null,
      late: lateOf(weeks.value[at]),
    })),
  )
  const sum = (counts: readonly number[]) => counts.reduce((all, each) => all + each, 0)

  // Falls back to the first member if none was chosen, or if the chosen one is no longer in the
  // list after a reload.
  const member = computed<Member | null>(
    () => people.value.find(({ id }) => id === state.chosen) ?? people.value[0] ?? null,
  )
  const memberWeek = computed(() => (member.value && week.state.data?.get(member.value.id)) ?? null)
  const days = computed(() => memberDays(memberWeek.value?.notes ?? [], monday.value, today.value))
  /** Why there is nothing to export: still loading, failed, or else `none`. */
  const weekMissingReason = (none: string) =>
    emptyReason(members.state, '') || emptyReason(week.state, none)
  // Checks from the widest cause to the narrowest: no week at all, then the text of the week's
  // load, then this member's own failed request. Null means that the notes can be exported.
  const notesOff = computed(() => {
    const failure = memberWeek.value?.notesFailure
    if (!memberWeek.value) return weekMissingReason('先选一位下属')
    return week.state.text || (failure ? `这项内容暂时不能导出：${failure}` : null)
  })

  return reactive({
    state,
    members,
    week,
    today,
    monday,
    rows,
    member,
    memberWeek,
    days,
    notesOff,
    mayView: computed(() => ['hq', 'boss'].includes(tdRoleOf(person()) ?? '')),
    isHq: computed(() => tdRoleOf(person()) === 'hq'),
    readOnly: computed(() => isReadOnly(person())),
    total: computed(() => sum(rows.value.map(({ total }) => total ?? 0))),
    late: computed(() => sum(rows.value.map(({ late }) => late))),
    rate: computed(() => planRate(weeks.value, monday.value, today.value)),
    /** Why some subordinate's plan items failed to load; empty if none failed. */
    tasksFailure: computed(
      () => weeks.value.find((each) => each?.tasksFailure)?.tasksFailure ?? '',
    ),
    /** Why some subordinate's daily notes failed to load; empty if none failed. */
    notesFailure: computed(
      () => weeks.value.find((each) => each?.notesFailure)?.notesFailure ?? '',
    ),
    choose(id: number) {
      // The opened task belongs to the member shown so far. Comparing with `member` rather than
      // `state.chosen` keeps it open when the user clicks the first member, who is already shown
      // by default while `chosen` is null.
      if (id !== member.value?.id) state.opened = null
      state.chosen = id
    },
    open: (task: MemberTask) => void (state.opened = task),
    close: () => void (state.opened = null),
    shiftWeek(weeksOn: number) {
      const next = addDays(monday.value, 7 * weeksOn)
      // Returning to the current week stores null, so that it follows the date again. With a
      // current Monday of 2026-03-09, shifting by 1 from 2026-03-02 gives 2026-03-09 and thus
      // null. A stored date would stay on that week for good.
      state.monday = next === mondayOf(shanghaiDate(0, now())) ? null : next
    },
    thisWeek() {
      updateToday()
      // If the current week is already being followed, setting null again changes nothing, so the
      // load is started here. Otherwise the assignment below changes the scope.
      if (state.monday === null) void week.load()
      state.monday = null
    },
    // A failed request leaves the rows empty just like a week without plans, so `failureText` and
    // `emptyText` are passed separately to tell the two apart.
    exportTasks: () =>
      saveRows<MemberTask>(deps, {
        name: `下属计划_${member.value?.name ?? ''}_${today.value}`,
        rows: memberWeek.value?.tasks ?? [],
        columns: [
          ['下属', () => member.value?.name],
          ['日期', dayText],
          ['计划事项', ({ title }) => title],
          ['负责人', ownerText],
          ['状态', (task) => stateOf(task, today.value)],
        ],
        failureText:
          week.state.text ||
          (memberWeek.value?.tasksFailure &&
            `下属计划暂时不能导出：${memberWeek.value.tasksFailure}`),
        emptyText: weekMissingReason('这一周还没有可导出的下属计划'),
      }),
    exportNotes: () =>
      saveRows<NoteDay>(deps, {
        name: `早晚计划_${member.value?.name ?? ''}_${today.value}`,
        rows: days.value,
        columns: [
          ['下属', () => member.value?.name],
          ['日期', ({ date }) => date],
          ['早计划', ({ morning }) => morning],
          ['晚总结', ({ evening }) => evening],
          ['一句话', ({ summary }) => summary],
        ],
        failureText: notesOff.value,
      }),
  })
}
export type Members = ReturnType<typeof createMembers>
