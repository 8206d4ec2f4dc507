/** Entries of the side menu that lead out of the window, to a sister site in the browser. */
import { fenxiViewUrl } from '../../../core/links'
import { own } from '../../../core/tools/readers'
import { tdRoleOf } from '../../base/roles'
import { store } from '../../base/store'
import { tdFenxiUrl } from './fenxi'
import { openInBrowser, siteEntryUrl, siteUrl } from './sites'

function dailyReportUrl(): string | null {
  const fenxi = siteUrl('fenxi')
  const url = siteEntryUrl('ribao') ?? (fenxi && `${fenxi}/ribao/`)
  return url && fenxiViewUrl(url, store.auth.me)
}

function orderSiteUrl(): string | null {
  const url = siteEntryUrl('dingdan')
  const company = store.auth.me?.view_company_id || store.auth.me?.company_id
  return url && company ? `${url}?company=${encodeURIComponent(company)}` : url
}

/** Each answers whether it took the person somewhere; if not, the client's own screen opens. */
const JUMPS: Readonly<Record<string, () => Promise<boolean>>> = Object.freeze({
  fenxi: () => leave(tdFenxiUrl('/td/overview/1'), '分析系统', 'fenxi'),
  ribao: () => leave(dailyReportUrl(), '每日日报', 'ribao'),
  order_upload: () => leave(orderSiteUrl(), '订单上传', 'order_upload'),
  selection: async () =>
    tdRoleOf(store.auth.me) !== 'admin' && leave(siteEntryUrl('ai'), '选品中心', 'xuanpin'),
})

async function leave(...site: Parameters<typeof openInBrowser>) {
  await openInBrowser(...site)
  return true
}

/** What a column jumps by; the same as its own name for most. */
export const jumpKeyOfColumn = (column: string) => (column === 'report' ? 'order_upload' : column)

export const isJumpColumn = (column: string) => own(JUMPS, jumpKeyOfColumn(column)) !== undefined

/** Follows a jump key; false when the column's own screen is to be opened instead. */
export const tdJump = async (key: string): Promise<boolean> => (await own(JUMPS, key)?.()) ?? false
