import { localClock } from '../../core/tools/clocks'
import type { UnreadReminder } from '../../core/unread_reminder'
import { errText } from '../base/error_text'
import { asSummaryOnly, buildPopupModel, mergePopupModel, withoutItems } from './popup_model'
import type { PopupItem, PopupModel } from './popup_model'
import type { GateResult, GateVoice } from './quiet_gate'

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
  readonly voice: Pick<ReminderVoice, 'enqueue' | 'enqueueBeep' | 'dismiss'>
  readonly admit: (items: readonly UnreadReminder[]) => GateResult
  readonly showPopup: () => void
  readonly closePopup: () => void
  readonly reportDelivered: (ids: readonly number[]) => void
  readonly now: () => number
  readonly onError: (text: string) => void
}

/** Carries each batch of new reminders to the popup, to the loudspeaker and into the report. */
export function createNotifyFlow(d: NotifyFlowDeps) {
  let model: PopupModel | null = null

  function speak(plan: GateVoice, clock: string, inPopup: boolean) {
    if (plan.kind === 'beep') d.voice.enqueueBeep(inPopup)
    else if (plan.kind !== 'none') d.voice.enqueue(plan.items, clock, model?.total ?? 0)
  }

  function tryShow(): boolean {
    try {
      d.showPopup()
      return true
    } catch (error) {
      d.onError(`提醒弹窗显示失败：${errText(error)}`)
      return false
    }
  }

  function hide() {
    model = null
    d.closePopup()
  }

  return Object.freeze({
    onNew(items: readonly UnreadReminder[]) {
      const clock = localClock(d.now())
      const { popup, summaryOnly, voice } = d.admit(items)
      const pops = popup.length > 0
      if (pops) {
        const batch = buildPopupModel(popup, clock)
        model = mergePopupModel(model, summaryOnly ? asSummaryOnly(batch) : batch)
      }
      speak(voice, clock, pops)
      if (pops && tryShow()) d.reportDelivered(popup.map(({ id }) => id))
    },
    model: () => model,
    /** Whether the popup could be shown; a failure is logged. */
    show: tryShow,
    /** Speech goes on. */
    hide,
    dismiss() {
      hide()
      d.voice.dismiss()
    },
    /** Leaves the window to what is left in it. */
    takeOut(items: readonly PopupItem[]) {
      model = withoutItems(model, items)
    },
  })
}
