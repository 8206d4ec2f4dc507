import { errText } from '../base/error_text'
import { keepItems, mergePopupModel } from './popup_model'
import type { PopupItem, PopupModel } from './popup_model'

export interface ReminderPopupDeps {
  readonly window: {
    /** Opens it, or brings it to the front with what it shows now. */
    readonly show: () => void
    /** Lets an open one read its content again. */
    readonly refresh: () => void
    readonly close: () => void
  }
  /** Stops what the popup has to say. */
  readonly hush: () => void
  readonly warn: (text: string) => void
}

/** The reminders in the popup, and its window: whatever changes either does it here. */
export function createReminderPopup({ window, hush, warn }: ReminderPopupDeps) {
  let polled: PopupModel | null = null
  /** Postponed reminders that came back. While no window is open they wait for the next one. */
  let returned: PopupModel | null = null

  const model = () => (polled === null ? returned : mergePopupModel(returned, polled))

  /** Answers whether there is a window to see. */
  function show(): boolean {
    try {
      window.show()
      return true
    } catch (error) {
      warn(`提醒弹窗显示失败：${errText(error)}`)
      return false
    }
  }

  /** Lets it speak on. */
  function hide() {
    polled = null
    returned = null
    window.close()
  }

  function dismiss() {
    hide()
    hush()
  }

  return Object.freeze({
    model,
    /** Without those that came back. */
    polled: () => polled,
    /** Answers how many there are now. */
    add(batch: PopupModel) {
      polled = mergePopupModel(polled, batch)
      return mergePopupModel(returned, polled).total
    },
    bringBack(batch: PopupModel, mayOpen: boolean) {
      returned = mergePopupModel(returned, batch)
      if (mayOpen) show()
      else window.refresh()
    },
    /** All others leave; the last one takes the window along. */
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
    /** Closes the window and keeps what it shows for the next time. */
    setAside: window.close,
    refresh: window.refresh,
    hide,
    dismiss,
  })
}

export type ReminderPopup = ReturnType<typeof createReminderPopup>
