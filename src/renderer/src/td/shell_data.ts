import { probeTdLogin } from '../libs/login_probe'
import { tdRoleOf } from '../libs/roles'
import { store } from '../libs/store'
import { loadTdSummary } from '../libs/supervision'

/** Loads what the frame around the screens shows. */
export async function refreshShell() {
  const role = tdRoleOf(store.auth.me)
  if (role === null || role === 'admin') return
  await Promise.all([loadTdSummary(), probeTdLogin()])
}
