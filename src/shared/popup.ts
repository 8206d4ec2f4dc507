/** The content of the reminder popup, and the actions that it offers. */
import type { PriorityTone } from '../core/priority_tone'
import { isObj } from '../core/tools/readers'

export const SNOOZE_CHOICES = Object.freeze([
  { minutes: 10, label: '10 分钟' },
  { minutes: 30, label: '30 分钟' },
  { minutes: 60, label: '1 小时' },
] as const)
export type SnoozeMinutes = (typeof SNOOZE_CHOICES)[number]['minutes']

export type PopupAct =
  | { readonly action: (typeof SIMPLE_ACTIONS)[number] }
  | { readonly action: 'snooze'; readonly minutes: SnoozeMinutes }

const SIMPLE_ACTIONS = ['ack', 'close', 'view', 'autohide'] as const

export function parseAct(raw: unknown): PopupAct | null {
  if (!isObj(raw)) return null
  const action = SIMPLE_ACTIONS.find((name) => name === raw.action)
  if (action) return { action }
  const choice = SNOOZE_CHOICES.find(({ minutes }) => minutes === raw.minutes)
  return raw.action === 'snooze' && choice ? { action: 'snooze', minutes: choice.minutes } : null
}

export interface PopupReply {
  readonly ok: boolean
  /** What was done, or why it failed. May be empty. The popup shows only failures. */
  readonly message: string
}

export interface PopupLine {
  readonly id: number
  readonly urgent: boolean
  readonly tone: PriorityTone
  /** When the reminder arrived or came back from a snooze, in milliseconds since 1970. */
  readonly at: number
  readonly text: {
    readonly who: string
    readonly time: string
    readonly title: string
    readonly body: string
  }
}

export interface PopupView {
  readonly brand: string
  /** The number of reminders in this popup, including those that `lines` leaves out. */
  readonly total: number
  readonly unreadCount: number
  readonly urgent: boolean
  readonly tone: PriorityTone
  readonly headline: string | null
  readonly focusId: number | null
  readonly summaryOnly: boolean
  /** With `summaryOnly`, only the urgent reminders and those about the person's own plan. */
  readonly lines: readonly PopupLine[]
}
