import { errText } from '../base/error_text'
import { keepItems, mergePopupModel } from './popup_model'
import type { PopupItem, PopupModel } from './popup_model'

export interface ReminderPopupDeps {
  readonly window: {
    /** Opens the window, or reloads an open one and brings it to the front. */
    readonly show: () => void
    /** Reloads the content of an open window. */
    readonly refresh: () => void
    readonly close: () => void
  }
  /** Cancels the sounds that belong to the popup. */
  readonly stopSounds: () => void
  readonly warn: (text: string) => void
}

/** Keeps track of the reminders that the popup shows, and controls the popup window. */
export function createReminderPopup({ window, stopSounds, warn }: ReminderPopupDeps) {
  let polled: PopupModel | null = null
  /** Snoozed reminders that are due again. If no popup may open now, the next one shows them. */
  let returned: PopupModel | null = null

  const model = () => (polled === null ? returned : mergePopupModel(returned, polled))

  /** Returns false if the window failed to open. */
  function show(): boolean {
    try {
      window.show()
      return true
    } catch (error) {
      warn(`提醒弹窗显示失败：${errText(error)}`)
      return false
    }
  }

  /** Empties and closes the popup, but lets its sound play to the end. */
  function hide() {
    polled = null
    returned = null
    window.close()
  }

  function dismiss() {
    hide()
    stopSounds()
  }

  return Object.freeze({
    model,
    /** The polled reminders, without those that came back after a snooze. */
    polled: () => polled,
    /** Returns the number of reminders that are now in the popup. */
    add(batch: PopupModel) {
      polled = mergePopupModel(polled, batch)
      return mergePopupModel(returned, polled).total
    },
    bringBack(batch: PopupModel, mayOpen: boolean) {
      returned = mergePopupModel(returned, batch)
      if (mayOpen) show()
      else window.refresh()
    },
    /** Removes the reminders that `stays` rejects, and closes the popup if none is left. */
    keep(stays: (item: PopupItem) => boolean) {
      const before = model()?.total
      polled = keepItems(polled, stays)
      returned = keepItems(returned, stays)
      const left = model()
      if (left?.total === before) return
      if (left === null) dismiss()
      else window.refresh()
    },
    show,
    /** Closes the window but keeps its reminders for the next time it opens. */
    setAside: window.close,
    refresh: window.refresh,
    hide,
    dismiss,
  })
}

export type ReminderPopup = ReturnType<typeof createReminderPopup>
