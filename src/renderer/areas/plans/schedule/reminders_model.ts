/** The service's reminders about plan items and daily notes. */
import { shallowReactive } from 'vue'
import { int, validEntries, list, num, obj, str } from '../../../../core/tools/readers'
import { shape, text } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'
import { createLoad } from '../../../base/model_kit/load'
import { readPages } from '../../../base/model_kit/pages'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { appFailureText } from '../../../base/requests/status_text'
import { writeFailureText } from '../../../base/requests/write_failure'
import { samePerson } from '../../../base/same_person'
import { planFailureText } from '../records/plan_texts'
import type { PlanApi } from '../shared/plan_api'
import { planId } from '../shared/plan_task'

const planReminderOf = shape(
  { id: planId },
  {
    kind: text,
    task_id: num,
    title: text,
    content: text,
    trigger_at: str,
    status: text,
    // A missing or unreadable count is taken as 0, so the row can still be shown.
    snooze_count: (value) => int(value) ?? 0,
  },
)
export type PlanReminder = Accepted<typeof planReminderOf>

/**
 * `next` is the offset of the following page, or null at the end. `total` is null if the response
 * gives no number, and then no further page is offered.
 */
interface ReminderPage {
  readonly items: readonly PlanReminder[]
  readonly total: number | null
  readonly next: number | null
}

const PAGE_SIZE = 50
const SNOOZE_MINUTES = 30

export interface RemindersDeps extends Pick<ScreenDeps, 'toast' | 'who'> {
  readonly plans: Pick<PlanApi, 'reminders' | 'snooze' | 'respond'>
  readonly readOnly: () => boolean
}

/**
 * Joins the paged list with two writes, which share the notice and the reload in `write`.
 */
export function createPlanReminders({ plans, readOnly, toast, who }: RemindersDeps) {
  /** The result of the last action on a reminder. */
  const state = shallowReactive({ notice: '', isRefused: false })
  const load = createLoad<ReminderPage>({
    ask: (_, reading) =>
      readPages<ReminderPage>({
        reading,
        rest: 'button',
        ask: (offset) => plans.reminders(PAGE_SIZE, Number(offset ?? 0)),
        read(data, offset) {
          const page = list(obj(data)?.items)
          const total = num(obj(data)?.total)
          // Counts the entries as received, before malformed ones are dropped, because the
          // service's offsets include those too. With 20 entries of 40, the next offset is 20, and
          // after the second page 40 < 40 ends the list.
          const next = Number(offset ?? 0) + page.length
          // An empty page ends the list even if the total promises more, or the same offset would
          // be requested again.
          const isMore = total !== null && page.length > 0 && next < total
          return { items: validEntries(page, planReminderOf), total, next: isMore ? next : null }
        },
        failureText: (failure) => `计划提醒没取到（${appFailureText(failure)}）`,
      }),
  })

  // Sends one change and reports it. A refusal sets the notice and leaves the list as it was; a
  // success shows a toast, merges `after` into the row and reloads.
  async function write(
    { id }: PlanReminder,
    send: () => ReturnType<PlanApi['respond']>,
    texts: { readonly failed: string; readonly message: string; readonly notice: string },
    after: Partial<PlanReminder> = {},
  ) {
    if (readOnly()) return
    // Remembers the user before the request, so that an answer arriving after a change of user
    // touches neither the notice nor the list.
    const isSame = samePerson(who)
    const response = await send()
    if (!isSame()) return
    state.isRefused = !response.ok
    if (!response.ok)
      return void (state.notice = writeFailureText(
        response,
        `${texts.failed}（${planFailureText(response)}）`,
      ))
    state.notice = texts.notice
    toast.success(texts.message)
    // Updates the row at once, so that 已处理 isn't offered again before the reload.
    load.change((page) => ({
      ...page,
      items: page.items.map((each) => (each.id === id ? { ...each, ...after } : each)),
    }))
    // If this reload fails, the row updated above stays, so a handled reminder doesn't return to
    // its old status.
    await load.load()
  }

  return Object.freeze({
    load,
    state,
    // Passes no `after`: the row keeps its old values until the reload brings the new trigger time
    // and count.
    snooze: (reminder: PlanReminder) =>
      write(reminder, () => plans.snooze(reminder.id, SNOOZE_MINUTES), {
        failed: '稍后提醒没设成',
        message: '30 分钟后再提醒',
        notice: '已改为 30 分钟后再提醒',
      }),
    respond: (reminder: PlanReminder) =>
      write(
        reminder,
        () => plans.respond(reminder.id),
        { failed: '状态没改成', message: '已处理', notice: '已记为已处理' },
        { status: 'responded' },
      ),
  })
}
