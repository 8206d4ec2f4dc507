import { localClock } from '../../core/tools/clocks'
import type { UnreadReminder } from '../../core/unread_reminder'
import { asSummaryOnly, buildPopupModel } from './popup_model'
import type { GateResult } from './quiet_gate'
import type { ReminderPopup } from './reminder_popup'

/** The queue of reminders to read aloud. */
export interface ReminderVoice {
  /** If the popup has two or more reminders (`popupTotal`), a summary is read aloud. */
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
    // Reminders that are only read aloud don't count towards the popup's total.
    const total = pops ? popup.add(summaryOnly ? asSummaryOnly(batch) : batch) : 0

    if (plan.kind === 'beep') voice.enqueueBeep(pops)
    else if (plan.kind !== 'none') voice.enqueue(plan.items, localClock(at), total)

    if (pops && popup.show()) reportDelivered(shown.map(({ id }) => id))
  }
