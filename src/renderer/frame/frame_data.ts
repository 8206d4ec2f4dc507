import { loadV4 } from '../areas/figures/shared/dashboard_load'
import { loadCompanies, loadHome } from '../areas/figures/shared/home_data'
import { todoApi } from '../areas/tasks/shared/todo_api'
import { loadTdSummary } from '../areas/team/shared/supervision'
import { tdRoleOf } from '../base/roles'
import { store } from '../base/store'
import { probeTdLogin } from './login_probe'

/** Loads what the frame around the screens shows, and the home page's data. */
export async function refreshFrame() {
  const role = tdRoleOf(store.auth.me)
  if (role === null) return
  const loads = [loadV4(), loadCompanies()]
  if (role !== 'admin') loads.push(loadHome(todoApi.list), loadTdSummary(), probeTdLogin())
  await Promise.all(loads)
}
