import { reminderCanRespond, reminderCanSnooze } from '../../core/plan_reminders'
import { localClock, shanghaiClock } from '../../core/tools/clocks'
import type { Timers } from '../../core/tools/timers'
import { createTurn } from '../../core/tools/turn'
import { SNOOZE_CHOICES } from '../../shared/popup'
import type { PopupAct, PopupReply, SnoozeMinutes } from '../../shared/popup'
import type { ApiResult } from '../../shared/records'
import type { Request } from '../service/api_client'
import { remindersOf, reminderFor } from './plan_reminders'
import { buildPopupModel, listedItems, mergePopupModel, withoutItems } from './popup_model'
import type { PopupItem, PopupModel } from './popup_model'
import { createFetchUnread } from './unread_inbox'

const BAD_ACT = '这个操作没认出来，请关掉弹窗后在消息中心处理'

export interface PopupActionsDeps {
  readonly request: Request
  readonly loggedIn: () => boolean
  readonly polledModel: () => PopupModel | null
  /** Takes reminders that are dealt with out of the polled ones. */
  readonly takeOut: (items: readonly PopupItem[]) => void
  /** Closes the popup and stops its speech. */
  readonly dismiss: () => void
  /** Closes the popup and lets it speak on. */
  readonly hide: () => void
  /** Whether focus mode lets a popup of this urgency come back. */
  readonly allowShow: (urgent: boolean) => boolean
  readonly show: () => void
  /** Lets an open popup read its content again. */
  readonly refresh: () => void
  readonly openMain: (focusId: number | null) => void
  readonly pollNow: () => Promise<void>
  readonly timers: Timers
  readonly now: () => number
}

export function snoozeText(now: number, minutes: SnoozeMinutes): string {
  const label = SNOOZE_CHOICES.find((choice) => choice.minutes === minutes)?.label ?? ''
  return `好的，${label}后（${shanghaiClock(now + minutes * 60_000)}）再提醒你`
}

const done = (message = ''): PopupReply => ({ ok: true, message })

/** Worth another click; any other refusal will not change. */
const isRetryable = ({ ok, status }: ApiResult) => !ok && (status === 0 || status >= 500)

/** What a person does in the reminder popup, and the reminders that come back after a snooze. */
export function createPopupActions(d: PopupActionsDeps) {
  const { request, timers } = d
  const fetchUnread = createFetchUnread(request)
  /** Raised at every change of person or view: what waited for an answer then stops. */
  const generation = createTurn()
  const handles = new Set<unknown>()
  /** Snoozed reminders that came due. */
  let local: PopupModel | null = null

  function state(): PopupModel | null {
    const polled = d.polledModel()
    return polled === null ? local : mergePopupModel(local, polled)
  }

  const post = (path: string, body?: unknown) =>
    request({ method: 'POST', path, ...(body === undefined ? {} : { body }) })

  function finish() {
    local = null
    d.dismiss()
  }

  /** Reminders that arrived during the requests were not part of the click, so they stay. */
  function finishItems(items: readonly PopupItem[]) {
    local = withoutItems(local, items)
    d.takeOut(items)
    if (state() === null) finish()
    else d.refresh()
  }

  async function ack(model: PopupModel): Promise<PopupReply> {
    const mine = generation.now()
    const listed = listedItems(model)
    const rows = await remindersOf(request, listed)
    if (!generation.isCurrent(mine)) return done()

    const reminders = listed.map((item) => reminderFor(rows, item, reminderCanRespond))
    await Promise.all(
      reminders.filter((id) => id !== null).map((id) => post(`/api/plan/reminders/${id}/respond`)),
    )
    if (!generation.isCurrent(mine)) return done()

    const reads = await Promise.all(listed.map(({ id }) => post(`/api/hub/messages/${id}/read`)))
    if (!generation.isCurrent(mine)) return done()

    const failed = reads.filter(isRetryable).length
    if (failed > 0) {
      return { ok: false, message: `有 ${failed} 条没标成已读，请检查网络后再点一次` }
    }
    finishItems(model.items)
    // A popup that stays open tells how many are unread now.
    void d.pollNow().then(d.refresh)
    return done(listed.length === model.total ? '已标为已读' : '已关闭，没列出的提醒仍在消息中心')
  }

  async function snooze(model: PopupModel, minutes: SnoozeMinutes): Promise<PopupReply> {
    const mine = generation.now()
    const rows = await remindersOf(request, model.items)
    if (!generation.isCurrent(mine)) return done()

    const kept = await Promise.all(
      model.items.map(async (item) => {
        const reminder = reminderFor(rows, item, reminderCanSnooze)
        if (reminder === null) return false
        return (await post(`/api/plan/reminders/${reminder}/snooze`, { minutes })).ok
      }),
    )
    if (!generation.isCurrent(mine)) return done()

    const ids = model.items.filter((_, index) => !kept[index]).map(({ id }) => id)
    if (ids.length > 0) schedule(ids, minutes)
    finishItems(model.items)
    return done(snoozeText(d.now(), minutes))
  }

  function schedule(ids: readonly number[], minutes: SnoozeMinutes) {
    const handle = timers.setTimeout(() => {
      handles.delete(handle)
      void repop(ids)
    }, minutes * 60_000)
    handles.add(handle)
  }

  /** Shows snoozed reminders again that are still unread. */
  async function repop(ids: readonly number[]) {
    if (!d.loggedIn()) return
    const mine = generation.now()
    const { data } = await fetchUnread(Math.max(...ids) + 1)
    if (!generation.isCurrent(mine) || data === null) return
    const still = data.items.filter((item) => item.unread && ids.includes(item.id))
    if (still.length === 0) return
    local = mergePopupModel(local, buildPopupModel(still, localClock(d.now())))
    if (d.allowShow(local.urgent)) d.show()
  }

  return Object.freeze({
    state,
    /** Null stands for an action that nobody knows. */
    async act(act: PopupAct | null): Promise<PopupReply> {
      if (act === null) return { ok: false, message: BAD_ACT }
      const model = state()
      if (act.action === 'autohide') {
        local = null
        d.hide()
        return done()
      }
      if (model !== null && act.action === 'ack') return ack(model)
      if (model !== null && act.action === 'snooze') return snooze(model, act.minutes)
      finish()
      if (act.action === 'view') d.openMain(model?.focusId ?? null)
      return done()
    },
    reset() {
      generation.next()
      local = null
      handles.forEach((handle) => timers.clearTimeout(handle))
      handles.clear()
    },
    pending: () => handles.size,
  })
}

export type PopupActions = ReturnType<typeof createPopupActions>
