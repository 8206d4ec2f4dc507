import { localClock } from '../../core/tools/clocks'
import type { UnreadReminder } from '../../core/unread_reminder'
import { asSummaryOnly, buildPopupModel } from './popup_model'
import type { GateResult } from './quiet_gate'
import type { ReminderPopup } from './reminder_popup'

/** The queue of spoken reminders. */
export interface ReminderVoice {
  /** `popupTotal` tells whether one reminder is read or a summary. */
  enqueue(items: readonly UnreadReminder[], clock: string, popupTotal: number): void
  enqueueBeep(inPopup: boolean): void
  /** Drops what belongs to the popup. */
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

/** Carries each batch of new reminders to the popup, to the loudspeaker and into the report. */
export const createNotifyFlow =
  ({ voice, admit, popup, reportDelivered, now }: NotifyFlowDeps) =>
  (items: readonly UnreadReminder[]) => {
    const at = now()
    const { popup: shown, summaryOnly, voice: plan } = admit(items)
    const pops = shown.length > 0
    const batch = buildPopupModel(shown, at)
    // A reminder that is only heard is no part of what the popup counts.
    const total = pops ? popup.add(summaryOnly ? asSummaryOnly(batch) : batch) : 0

    if (plan.kind === 'beep') voice.enqueueBeep(pops)
    else if (plan.kind !== 'none') voice.enqueue(plan.items, localClock(at), total)

    if (pops && popup.show()) reportDelivered(shown.map(({ id }) => id))
  }
