/*
 * Turns a click in the popup into requests to the service and a reply for the popup page.
 * Acknowledging and snoozing work on the model taken at the click: they look up its plan
 * reminders, send the requests, and then remove just those items from the popup. Items that the
 * service doesn't snooze are postponed in the client and return to the same popup when due. Both
 * flows check a shared turn after their waits, so that a `reset` in between keeps them from
 * touching the popup afterwards.
 */
import { reminderCanRespond, reminderCanSnooze } from '../../core/plan_reminders'
import { shanghaiClock } from '../../core/tools/clocks'
import type { Timers } from '../../core/tools/timers'
import { createTurn } from '../../core/tools/turn'
import { VIEW_READ_ONLY } from '../../core/view_as'
import { SNOOZE_CHOICES } from '../../shared/popup'
import type { PopupAct, PopupReply, SnoozeMinutes } from '../../shared/popup'
import type { ApiResult } from '../../shared/records'
import type { Request } from '../service/api_client'
import { remindersOf, reminderFor } from './plan_reminders'
import { listedItems, returnedModel } from './popup_model'
import type { PopupModel } from './popup_model'
import type { ReminderPopup } from './reminder_popup'
import { createSnoozed } from './snoozed'
import { createFetchUnread } from './unread_inbox'

const BAD_ACT = '这个操作没认出来，请关掉弹窗后在消息中心处理'

export interface PopupActionsDeps {
  readonly request: Request
  readonly popup: ReminderPopup
  /** Whether the person views the client as somebody else and may not change anything. */
  readonly isReadOnly: () => boolean
  /** False while the person is unknown or views the client as somebody else. */
  readonly isOwnInbox: () => boolean
  readonly isScreenLocked: () => boolean
  /** Whether focus mode allows a snoozed reminder to open the popup. */
  readonly allowShow: (urgent: boolean) => boolean
  readonly openMain: (focusId: number | null) => void
  readonly pollNow: () => Promise<void>
  readonly timers: Timers
  readonly now: () => number
}

function snoozeText(now: number, minutes: SnoozeMinutes): string {
  const label = SNOOZE_CHOICES.find((choice) => choice.minutes === minutes)?.label ?? ''
  return `好的，${label}后（${shanghaiClock(now + minutes * 60_000)}）再提醒你`
}

const done = (message = ''): PopupReply => ({ ok: true, message })
const failed = (message: string): PopupReply => ({ ok: false, message })

/** After a network or server error another click may succeed; other errors are final. */
const isRetryable = ({ ok, status }: ApiResult) => !ok && (status === 0 || status >= 500)

/** Handles the popup's buttons, and brings snoozed reminders back when they are due. */
export function createPopupActions({ request, popup, timers, now, ...d }: PopupActionsDeps) {
  /** `reset` changes this value, which stops actions that are waiting for a response. */
  const generation = createTurn()
  const postponed = createSnoozed({
    fetchUnread: createFetchUnread(request),
    // The returning items count as urgent if one of them is, and that decides whether focus mode
    // lets the popup open.
    onDue(items) {
      const back = returnedModel(items, now())
      popup.bringBack(back, d.allowShow(back.urgent))
    },
    isOwnInbox: d.isOwnInbox,
    timers,
    now,
  })

  const post = (path: string, body?: unknown) =>
    request({ method: 'POST', path, ...(body === undefined ? {} : { body }) })

  /** Removes the reminders that were handled. Those that arrived during the requests stay. */
  const finish = ({ items }: PopupModel) =>
    popup.keep(({ id }) => !items.some((item) => item.id === id))

  async function ack(model: PopupModel): Promise<PopupReply> {
    const mine = generation.now()
    const listed = listedItems(model)
    const rows = await remindersOf(request, listed)
    // After a `reset` the reply is ok but empty, and the popup is left as it is.
    if (!generation.isCurrent(mine)) return done()

    const reminders = listed.map((item) => reminderFor(rows, item, reminderCanRespond))
    // These results aren't checked: the read requests below decide whether the click succeeded.
    // Another click loads the statuses again, so a reminder that no longer accepts a response is
    // skipped.
    await Promise.all(
      reminders.filter((id) => id !== null).map((id) => post(`/api/plan/reminders/${id}/respond`)),
    )
    if (!generation.isCurrent(mine)) return done()

    const reads = await Promise.all(listed.map(({ id }) => post(`/api/hub/messages/${id}/read`)))
    if (!generation.isCurrent(mine)) return done()

    // One failed request with status 0 and one with 404 give `missed` 1: all items stay, and
    // another click repeats each read request. The 404 alone wouldn't keep the popup open.
    const missed = reads.filter(isRetryable).length
    if (missed > 0) return failed(`有 ${missed} 条没标成已读，请检查网络后再点一次`)
    if (d.isReadOnly() && reads.some(({ status }) => status === 403)) return failed(VIEW_READ_ONLY)
    // Also removes the items that a summary counted but didn't list. Those weren't marked as read,
    // so the reply then says that they are still in the message centre.
    finish(model)
    void d.pollNow()
    return done(listed.length === model.total ? '已标为已读' : '已关闭，没列出的提醒仍在消息中心')
  }

  async function snooze(model: PopupModel, minutes: SnoozeMinutes): Promise<PopupReply> {
    const mine = generation.now()
    const rows = await remindersOf(request, model.items)
    if (!generation.isCurrent(mine)) return done()

    // The results keep the order of `model.items`, which the filter below relies on to match them
    // by index. False means that there is no reminder to snooze or that the request failed.
    const snoozedByService = await Promise.all(
      model.items.map(async (item) => {
        const reminder = reminderFor(rows, item, reminderCanSnooze)
        if (reminder === null) return false
        return (await post(`/api/plan/reminders/${reminder}/snooze`, { minutes })).ok
      }),
    )
    if (!generation.isCurrent(mine)) return done()

    // Read once, so that the due time and the time named in the reply agree. Snoozing for 30
    // minutes adds 1,800,000 ms in both.
    const time = now()
    postponed.add(
      model.items.filter((_, index) => !snoozedByService[index]),
      time + minutes * 60_000,
    )
    finish(model)
    return done(snoozeText(time, minutes))
  }

  return Object.freeze({
    /** `act` is null for an unknown action. */
    async act(act: PopupAct | null): Promise<PopupReply> {
      if (act === null) return failed(BAD_ACT)
      const model = popup.model()
      if (act.action === 'autohide') {
        // On a locked screen the popup stays open, and the reply is ok all the same.
        if (!d.isScreenLocked()) popup.hide()
        return done()
      }
      if (model !== null && act.action === 'ack') return ack(model)
      if (model !== null && act.action === 'snooze') return snooze(model, act.minutes)
      // An `ack` or `snooze` without a model also ends here. The model was read earlier, so its
      // `focusId` is still known after the popup is dismissed.
      popup.dismiss()
      if (act.action === 'view') d.openMain(model?.focusId ?? null)
      return done()
    },
    reset() {
      // Requests already sent aren't cancelled; the waiting action ends at its next check.
      generation.next()
      postponed.reset()
    },
    pending: postponed.pending,
  })
}
