import { store } from '../../../base/store'
import { goTo } from '../../../routes/routing'

/** Opens a reminder in the message centre. */
export function openReminder(id: number) {
  goTo('messages/received')
  // `goTo` clears `focusId` when it changes the page, so it is set afterwards.
  store.focusId = id
}

/** Opens the receive settings, with a hint at the first group. */
export function openReceiveSettings() {
  store.channelsGuide = true
  goTo('messages/received')
}
