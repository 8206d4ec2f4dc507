import { loadV4 } from '../areas/figures/shared/dashboard_load'
import { homeToday } from '../areas/figures/shared/home_data'
import { loadTdSummary } from '../areas/team/shared/supervision'
import { tdRoleOf } from '../base/roles'
import { store } from '../base/store'
import { probeTdLogin } from './login_probe'

/** Loads what the frame around the screens shows, which for administrators is nothing. */
export async function refreshFrame() {
  const role = tdRoleOf(store.auth.me)
  if (role === null || role === 'admin') return
  await Promise.all([loadV4(), homeToday.load(), loadTdSummary(), probeTdLogin()])
}
