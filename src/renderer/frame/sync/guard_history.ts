import { onScopeDispose } from 'vue'
import { store } from '../../base/store'
import { isConfirmOpen } from '../../kit/dialogs/confirm'
import { hasUnsavedForms, leaveForms } from '../../kit/dialogs/open_forms'

/**
 * Guards the back and forward buttons of the mouse: asks before a form with input is lost, and
 * ignores the buttons while a confirm dialog or the login page is open.
 */
export function guardHistory() {
  async function onNavigate(event: NavigateEvent) {
    const { loggedIn } = store.auth
    if (event.navigationType !== 'traverse' || (loggedIn && !hasUnsavedForms() && !isConfirmOpen()))
      return
    event.preventDefault()
    // While a confirm dialog is open, another click doesn't ask again.
    if (loggedIn && !isConfirmOpen() && (await leaveForms()))
      navigation.traverseTo(event.destination.key)
  }
  const listener = (event: NavigateEvent) => void onNavigate(event)
  navigation.addEventListener('navigate', listener)
  onScopeDispose(() => navigation.removeEventListener('navigate', listener))
}
