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
  /** When its batch arrived, in milliseconds since 1970. */
  readonly at: number
  readonly personal: boolean
  readonly tone: PriorityTone
}

/** The reminders in the popup, in the order of their arrival. */
export interface PopupModel {
  readonly items: readonly PopupItem[]
  readonly total: number
  readonly urgent: boolean
  readonly tone: PriorityTone
  readonly headline: string | null
  /** The reminder to open from here. */
  readonly focusId: number | null
  /** So many came at once that ordinary ones are only counted. */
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

/** Postponed reminders are told like new ones, with the time at which they come back. */
export const returnedModel = (items: readonly PopupItem[], at: number) =>
  modelOf(
    items.map((item) => Object.freeze({ ...item, at })),
    false,
  )

/** The new batch behind what is shown; a reminder shown already keeps its place and time. */
export function mergePopupModel(shown: PopupModel | null, next: PopupModel): PopupModel {
  if (shown === null) return next
  const known = new Set(shown.items.map(({ id }) => id))
  const items = [...shown.items, ...next.items.filter(({ id }) => !known.has(id))]
  const merged = modelOf(items, shown.summaryOnly || next.summaryOnly)
  const focusId = shown.urgent && !next.urgent ? shown.focusId : next.focusId
  return Object.freeze({ ...merged, focusId })
}

/** Null when no reminder stays. */
export function keepItems(model: PopupModel | null, stays: (item: PopupItem) => boolean) {
  const left = model?.items.filter(stays) ?? []
  if (model === null || left.length === model.total) return model
  return left.length > 0 ? modelOf(left, model.summaryOnly) : null
}

/** One that is alone has nothing to be summed up with. */
const isSummary = ({ total, summaryOnly }: PopupModel) => summaryOnly && total >= SUMMARY_MIN

/** The reminders that have a line of their own. */
export const listedItems = (model: PopupModel) =>
  isSummary(model) ? model.items.filter((item) => isUrgent(item) || item.personal) : model.items

/** What a popup tells beside its reminders. */
export interface PopupContext extends Pick<PopupView, 'brand' | 'unreadCount'> {
  /** How the person is addressed. */
  readonly name: string
  /** Nobody reads a reminder's body from a locked screen. */
  readonly locked: boolean
}

/** What the popup page gets. */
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
