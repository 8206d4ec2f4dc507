/**
 * The forms to create, assign and move plan items, and to hand over a shift. A new form is created
 * each time its dialog opens.
 */
import { watch } from 'vue'
import { companyShortName } from '../../../../core/companies'
import { isClock } from '../../../../core/tools/clocks'
import { shanghaiDate } from '../../../../core/tools/days'
import { validEntries, obj } from '../../../../core/tools/readers'
import { text } from '../../../../core/tools/shapes'
import { createLoad } from '../../../base/model_kit/load'
import { readResponse } from '../../../base/model_kit/load_result'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { writeFailureText } from '../../../base/requests/write_failure'
import { createForm } from '../../../kit/dialogs/form'
import type { Form, Refusal } from '../../../kit/dialogs/form'
import { planFailureText } from '../records/plan_texts'
import type { PlanApi } from '../shared/plan_api'
import { planId } from '../shared/plan_task'
import type { PlanTask } from '../shared/plan_task'
import {
  rescheduleBody,
  rescheduleDefaults,
  rescheduleIssue,
  START_REQUIRED,
  timeIssue,
} from './plan_times'
import type { Reschedule, TimeIssue } from './plan_times'

/**
 * `now` supplies today's date for defaults and checks; `person` tells whom to leave out of the
 * preselection.
 */
export interface PlanFormDeps extends Pick<ScreenDeps, 'toast' | 'who' | 'now' | 'person'> {
  readonly plans: Pick<
    PlanApi,
    'createTask' | 'assignTask' | 'members' | 'reschedule' | 'colleagues' | 'handOver'
  >
}

/**
 * Turns an issue with a date or time into a form refusal that points at the one field concerned.
 */
const refusal = ({ field, text: why }: TimeIssue) => ({ text: why, fields: [field] })

/** Creates the load for the people in a select box. */
const createPeople = (
  request: PlanFormDeps['plans']['members'],
  nameOf: (person: Readonly<Record<string, unknown>>) => string,
  failed: (why: string) => string,
) =>
  createLoad({
    ask: async () =>
      readResponse(
        await request(),
        (response) =>
          validEntries(obj(response)?.items, (raw) => {
            // An entry that isn't an object or has no usable id becomes null, so that it can't be
            // offered for selection. `personNo` is kept only to recognise the user in the list.
            const person = obj(raw)
            const value = planId(person?.id)
            return person && value !== null
              ? { value, label: nameOf(person), personNo: text(person.person_no) }
              : null
          }),
        (failure) => failed(planFailureText(failure)),
      ),
  })

/**
 * What `preselectFirst` needs: a list of people and a form with a nullable id in `field`. Without
 * a signed-in person `self` is undefined, which equals no `personNo`, so the first entry is taken.
 */
interface Preselection<Field extends string> {
  readonly people: ReturnType<typeof createPeople>
  readonly form: Pick<Form, 'isUnsaved' | 'settle'> & {
    readonly fields: Record<Field, number | null>
  }
  readonly field: Field
  readonly self: string | undefined
}

/**
 * Preselects the first person in the list who isn't the user. The preselection doesn't count as
 * unsaved input.
 */
function preselectFirst<Field extends string>({ people, form, field, self }: Preselection<Field>) {
  const fields: Record<Field, number | null> = form.fields
  // Runs when the list arrives or is reloaded. The synchronous flush fills the field as soon as
  // the data is there, so a save right after loading already has a person. Nothing is preselected
  // at creation, so the list must be loaded after this call.
  watch(
    () => people.state.data?.find(({ personNo }) => personNo !== self),
    (first) => {
      // A person who is already chosen stays, even if a reload brings another first entry.
      if (!first || fields[field] !== null) return
      // Has to be read before the field is set, as the preselection itself would make the form
      // look edited. If the user typed a shift before the list arrived, this is true, `settle` is
      // skipped and that text still counts as unsaved.
      const isTyped = form.isUnsaved()
      fields[field] = first.value
      if (!isTyped) form.settle()
    },
    { flush: 'sync' },
  )
}

/**
 * The fields as typed; an empty string means that nothing was entered.
 */
export interface NewPlan {
  title: string
  date: string
  start: string
  end: string
  priority: string
  category: string
  description: string
  /**
   * The subordinate's id. Null in `self` mode, which makes `save` create the item for the user; in
   * `assign` mode null is refused.
   */
  member: number | null
}

/** The form for a new plan item, either for the user (`self`) or for a subordinate (`assign`). */
export function createPlanForm(mode: 'self' | 'assign', deps: PlanFormDeps) {
  const { plans, toast, who, now } = deps
  // Null in `self` mode, which turns off both the check for a chosen member and the preselection.
  const members =
    mode === 'assign'
      ? createPeople(
          plans.members,
          ({ name, company_id }) =>
            `${text(name)} · ${companyShortName(text(company_id), text(company_id))}`,
          (why) => `下属名单没取到（${why}）`,
        )
      : null
  const form = createForm<NewPlan>(
    {
      title: '',
      date: shanghaiDate(0, now()),
      start: '',
      end: '',
      priority: 'medium',
      category: '',
      description: '',
      member: null,
    },
    {
      who,
      toast,
      // Stops at the first problem, so the order of the checks decides which message the user
      // sees. A refusal names the field at fault, a string describes a failed request, and null
      // means success.
      async save(fields): Promise<string | Refusal<NewPlan> | null> {
        const title = fields.title.trim()
        if (title === '') return { text: '请填写计划标题', fields: ['title'] }
        if (!fields.date) return { text: '请选择日期', fields: ['date'] }
        // An own item must have a start, while an assigned one may have no times. With only an end
        // of 10:00, `self` reports the missing start and `assign` gets the message from
        // `timeIssue` that an end needs a start.
        const issue = mode === 'self' && fields.start === '' ? START_REQUIRED : timeIssue(fields)
        if (issue) return refusal(issue)
        if (members && fields.member === null)
          return { text: '请选择派给哪位下属', fields: ['member'] }
        // Spreading an empty string adds no key, so unset times are missing from the request
        // instead of being sent as ''. Moving an item differs: there they are sent as null.
        const body = {
          title,
          priority: fields.priority,
          plan_date: fields.date,
          ...(fields.start && { planned_time: fields.start }),
          ...(fields.end && { end_time: fields.end }),
          category: fields.category.trim(),
          description: fields.description.trim(),
        }
        const response =
          fields.member === null
            ? await plans.createTask(body)
            : await plans.assignTask(fields.member, body)
        return response.ok
          ? null
          : writeFailureText(response, `计划没保存成（${planFailureText(response)}）`)
      },
      done: () => toast.success(mode === 'self' ? '已新建计划' : '已派给下属'),
    },
  )
  const self = deps.person()?.person_no
  if (members) preselectFirst({ people: members, form, field: 'member', self })
  return Object.freeze({ mode, form, members })
}
export type PlanForm = ReturnType<typeof createPlanForm>

interface MovedPlan {
  date: string
  start: string
  end: string
}

/**
 * Creates the form to move one plan item, filled with its date and times, or with today if its
 * date is past. After a successful save `done` receives the same values that were sent, with null
 * for a cleared time.
 */
export function createMoveForm(
  task: PlanTask,
  { plans, toast, who, now }: PlanFormDeps,
  done: (to: Reschedule) => void,
) {
  const today = () => shanghaiDate(0, now())
  const form = createForm<MovedPlan>(
    { ...rescheduleDefaults(task, today()) },
    {
      who,
      toast,
      async save(fields): Promise<string | Refusal<MovedPlan> | null> {
        // Checks against the current date, as the form can stay open overnight.
        const issue = rescheduleIssue(fields, today())
        if (issue) return refusal(issue)
        const response = await plans.reschedule(task.id, rescheduleBody(fields))
        return response.ok
          ? null
          : writeFailureText(response, `改期没成功（${planFailureText(response)}）`)
      },
      done(fields) {
        toast.success('已改期')
        done(rescheduleBody(fields))
      },
    },
  )
  return Object.freeze({ task, form })
}
export type MoveForm = ReturnType<typeof createMoveForm>

interface Handover {
  day: string
  shift: string
  to: number | null
  time: string
  note: string
}

/**
 * Creates the form to hand over a shift. The caller has to load the returned `people`; until then
 * `to` stays null unless it is set by hand, and saving is refused.
 */
export function createShiftForm(deps: PlanFormDeps, done: () => void) {
  const { plans, toast, who, now } = deps
  const people = createPeople(
    plans.colleagues,
    ({ name }) => text(name),
    (why) => `接交人名单没取到（${why}）`,
  )
  const form = createForm<Handover>(
    { day: shanghaiDate(0, now()), shift: '', to: null, time: '', note: '' },
    {
      who,
      toast,
      async save({ day, shift, to, time, note }): Promise<string | Refusal<Handover> | null> {
        // Also catches null, which a cleared date field can hold despite the declared type.
        if (!day) return { text: '请选择日期', fields: ['day'] }
        if (shift.trim() === '') return { text: '请填写班次', fields: ['shift'] }
        if (to === null) return { text: '请选择接交人', fields: ['to'] }
        // The time is optional, but if given it must be valid, as it becomes part of a timestamp
        // below.
        if (time !== '' && !isClock(time))
          return { text: '交接时间格式不对，请重新选择', fields: ['time'] }
        // An empty time adds no `handover_at`. Otherwise day and time are joined with the fixed
        // offset +08:00, so 08:30 on 2026-03-02 becomes 2026-03-02T08:30:00+08:00 whatever the
        // computer's time zone.
        const response = await plans.handOver({
          day,
          shift: shift.trim(),
          to_person_id: to,
          note: note.trim(),
          ...(time && { handover_at: `${day}T${time}:00+08:00` }),
        })
        return response.ok
          ? null
          : writeFailureText(response, `交接没登记成（${planFailureText(response)}）`)
      },
      done() {
        toast.success('已登记交接')
        done()
      },
    },
  )
  // The user is skipped, since a shift is handed to someone else.
  preselectFirst({ people, form, field: 'to', self: deps.person()?.person_no })
  return Object.freeze({ form, people })
}
export type ShiftForm = ReturnType<typeof createShiftForm>
