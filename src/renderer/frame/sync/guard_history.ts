import { onScopeDispose } from 'vue'
import { store } from '../../base/store'
import { isAsked } from '../../kit/dialogs/confirm'
import { isWriting, leaveForms } from '../../kit/dialogs/open_forms'

/**
 * The side buttons of a mouse lead back and forward without a click in the page. Nobody loses a
 * half-written form by them, and below a question or the login page every screen stays.
 */
export function guardHistory() {
  async function onNavigate(event: NavigateEvent) {
    const { loggedIn } = store.auth
    if (event.navigationType !== 'traverse' || (loggedIn && !isWriting() && !isAsked())) return
    event.preventDefault()
    // The next press asks no second time.
    if (loggedIn && !isAsked() && (await leaveForms())) navigation.traverseTo(event.destination.key)
  }
  const hear = (event: NavigateEvent) => void onNavigate(event)
  navigation.addEventListener('navigate', hear)
  onScopeDispose(() => navigation.removeEventListener('navigate', hear))
}
