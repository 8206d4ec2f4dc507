import { store } from '../../../base/store'
import { goTo } from '../../../routes/routing'

/** Opens a reminder in the message centre. */
export function openReminder(id: number) {
  goTo('messages/received')
  // Set after `goTo`, which clears `focusId` when it changes the page.
  store.focusId = id
}

/** Opens the receive settings with the first group highlighted. */
export function openReceiveSettings() {
  store.channelsGuide = true
  goTo('messages/received')
}
