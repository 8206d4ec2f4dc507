import { localClock } from '../../core/tools/clocks'
import type { UnreadReminder } from '../../core/unread_reminder'
import { asSummaryOnly, buildPopupModel } from './popup_model'
import type { GateResult } from './quiet_gate'
import type { ReminderPopup } from './reminder_popup'

/** The queue of reminders to read aloud. */
export interface ReminderVoice {
  /** Reads one reminder aloud, or a summary if `items` or the popup (`popupTotal`) has several. */
  enqueue(items: readonly UnreadReminder[], clock: string, popupTotal: number): void
  enqueueBeep(inPopup: boolean): void
  /** Cancels the sounds that belong to the popup. */
  dismiss(): void
  reset(): void
}

export interface NotifyFlowDeps {
  readonly voice: Pick<ReminderVoice, 'enqueue' | 'enqueueBeep'>
  readonly admit: (items: readonly UnreadReminder[]) => GateResult
  readonly popup: Pick<ReminderPopup, 'add' | 'show'>
  readonly reportDelivered: (ids: readonly number[]) => void
  readonly now: () => number
}

/**
 * Sends each batch of new reminders to the popup and the voice queue, and reports to the service
 * which ones the popup has shown.
 */
export const createNotifyFlow =
  ({ voice, admit, popup, reportDelivered, now }: NotifyFlowDeps) =>
  (items: readonly UnreadReminder[]) => {
    const at = now()
    const { popup: shown, summaryOnly, voice: plan } = admit(items)
    const pops = shown.length > 0
    const batch = buildPopupModel(shown, at)
    // If no new reminder pops up, those already in the popup don't count: a single new one is then
    // read aloud on its own, not in a summary.
    const total = pops ? popup.add(summaryOnly ? asSummaryOnly(batch) : batch) : 0

    if (plan.kind === 'beep') voice.enqueueBeep(pops)
    else if (plan.kind !== 'none') voice.enqueue(plan.items, localClock(at), total)

    if (pops && popup.show()) reportDelivered(shown.map(({ id }) => id))
  }
