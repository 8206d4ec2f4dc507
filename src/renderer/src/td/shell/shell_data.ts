import { loadV4 } from '../../libs/dashboard_load'
import { loadCompanies, loadHome } from '../../libs/home/home_data'
import { probeTdLogin } from '../../libs/login_probe'
import { tdRoleOf } from '../../libs/roles'
import { store } from '../../libs/store'
import { loadTdSummary } from '../../libs/supervision'

/** Loads what the frame around the screens shows, and the home page's data. */
export async function refreshShell() {
  const role = tdRoleOf(store.auth.me)
  if (role === null) return
  const loads = [loadV4(), loadCompanies()]
  if (role !== 'admin') loads.push(loadHome(), loadTdSummary(), probeTdLogin())
  await Promise.all(loads)
}
