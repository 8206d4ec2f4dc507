import type { PriorityTone } from '../../core/priority_tone'
import { localClock } from '../../core/tools/clocks'
import { isPersonalPlan, isUrgent, pickFocus, SUMMARY_MIN } from '../../core/unread_reminder'
import type { UnreadReminder } from '../../core/unread_reminder'
import type { PopupView } from '../../shared/popup'
import { speechText } from '../voice/spoken_line'

export interface PopupItem {
  readonly id: number
  readonly source: string
  readonly level: string
  readonly title: string
  readonly body: string
  readonly readAloud: boolean
  /** When the reminder arrived or came back from a snooze, in milliseconds since 1970. */
  readonly at: number
  readonly personal: boolean
  readonly tone: PriorityTone
}

/** The reminders in the popup, and the values derived from them. */
export interface PopupModel {
  readonly items: readonly PopupItem[]
  readonly total: number
  readonly urgent: boolean
  readonly tone: PriorityTone
  readonly headline: string | null
  /** The reminder that the popup's 去处理 button opens. */
  readonly focusId: number | null
  /** Set if many reminders arrived within minutes: ordinary ones are then counted, not listed. */
  readonly summaryOnly: boolean
}

const toPopupItem = (message: UnreadReminder, at: number): PopupItem =>
  Object.freeze({
    id: message.id,
    source: message.source,
    level: message.level,
    title: message.title,
    body: message.body,
    readAloud: message.read_aloud,
    at,
    personal: isPersonalPlan(message),
    tone: isUrgent(message) ? 'high' : message.priority,
  })

const topTone = (items: readonly PopupItem[]): PriorityTone =>
  (['high', 'medium', 'low'] as const).find((tone) => items.some((item) => item.tone === tone)) ??
  'medium'

function modelOf(items: readonly PopupItem[], summaryOnly: boolean): PopupModel {
  const total = items.length
  return Object.freeze({
    items,
    total,
    urgent: items.some(isUrgent),
    tone: topTone(items),
    headline: total >= SUMMARY_MIN ? `你有 ${total} 条未查阅消息，请尽快处理` : null,
    focusId: pickFocus(items),
    summaryOnly,
  })
}

export const buildPopupModel = (messages: readonly UnreadReminder[], at: number) =>
  modelOf(
    messages.map((message) => toPopupItem(message, at)),
    false,
  )

export const asSummaryOnly = (model: PopupModel): PopupModel =>
  Object.freeze({ ...model, summaryOnly: true })

/** Snoozed reminders that are due again, shown with the time of their return. */
export const returnedModel = (items: readonly PopupItem[], at: number) =>
  modelOf(
    items.map((item) => Object.freeze({ ...item, at })),
    false,
  )

/** Adds a new batch after the reminders shown. Those shown already keep their place and time. */
export function mergePopupModel(shown: PopupModel | null, next: PopupModel): PopupModel {
  if (shown === null) return next
  const known = new Set(shown.items.map(({ id }) => id))
  const items = [...shown.items, ...next.items.filter(({ id }) => !known.has(id))]
  const merged = modelOf(items, shown.summaryOnly || next.summaryOnly)
  const focusId = shown.urgent && !next.urgent ? shown.focusId : next.focusId
  return Object.freeze({ ...merged, focusId })
}

/** Returns a model of the reminders that `stays` accepts, or null if none is left. */
export function keepItems(model: PopupModel | null, stays: (item: PopupItem) => boolean) {
  const left = model?.items.filter(stays) ?? []
  if (model === null || left.length === model.total) return model
  return left.length > 0 ? modelOf(left, model.summaryOnly) : null
}

/** A single reminder is listed even with `summaryOnly`. */
const isSummary = ({ total, summaryOnly }: PopupModel) => summaryOnly && total >= SUMMARY_MIN

/**
 * The reminders listed one by one. A summary lists only urgent reminders and those about the
 * person's own plan.
 */
export const listedItems = (model: PopupModel) =>
  isSummary(model) ? model.items.filter((item) => isUrgent(item) || item.personal) : model.items

/** The data that the popup shows besides its reminders. */
export interface PopupContext extends Pick<PopupView, 'brand' | 'unreadCount'> {
  /** The person's name, used to address them. */
  readonly name: string
  /** On a locked screen the bodies of messages are hidden. */
  readonly locked: boolean
}

/** Returns the data for the popup page, or null if there are no reminders. */
export function popupView(
  model: PopupModel | null,
  { name, locked, brand, unreadCount }: PopupContext,
): PopupView | null {
  if (model === null) return null
  const { total, urgent, tone, headline, focusId } = model
  const summaryOnly = isSummary(model)
  const lines = listedItems(model).map((item) => ({
    id: item.id,
    urgent: isUrgent(item),
    tone: item.tone,
    at: item.at,
    text: speechText({
      ...item,
      clock: localClock(item.at),
      name,
      withBody: !locked && item.readAloud,
    }),
  }))
  return { brand, total, unreadCount, urgent, tone, headline, focusId, summaryOnly, lines }
}
