import { fenxiCompanyOf } from '../../../core/companies'
import { store } from '../../base/store'
import { tdView } from '../../base/top_bar_state/td_view'
import { fenxiEntryUrl } from './fenxi_addresses'
import { openInBrowser, siteUrl } from './sites'

/**
 * The URL of a page on the analysis site, with the top bar's caliber (口径, paid or shipped orders)
 * and the role that the person views the client as. `company` may be a code of the OA service or of
 * the analysis site.
 */
export function tdFenxiUrl(page: string, company: string | null = null): string | null {
  const root = siteUrl('fenxi')
  if (root === null) return null
  return fenxiEntryUrl(page, {
    root,
    company: fenxiCompanyOf(company) || null,
    metric: tdView.caliber,
    person: store.auth.me,
  })
}

/** Opens a page of the analysis site in the default browser. */
export const tdFenxiGo = (page: string, company: string | null = null) =>
  openInBrowser(tdFenxiUrl(page, company), '分析系统', 'fenxi', '已在浏览器中打开分析系统')
