import { store } from '../../../base/store'
import { goTo } from '../../../routes/routing'

/** Shows a reminder in the message centre. */
export function openReminder(id: number) {
  goTo('messages/received')
  // The way there forgets what was to come into view before.
  store.focusId = id
}

/** Shows where people choose how reminders reach them. */
export function openReceiveSettings() {
  store.channelsGuide = true
  goTo('messages/received')
}
