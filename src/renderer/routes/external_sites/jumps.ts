/** Entries of the side menu that lead out of the window: to a sister site, or to the drawing application. */
import { fenxiViewUrl } from '../../../core/links'
import { lookup } from '../../../core/tools/readers'
import { tdRoleOf } from '../../base/roles'
import { store } from '../../base/store'
import { isWriting } from '../../kit/dialogs/open_forms'
import { orderAllowed } from '../order_status'
import { goTo, tdRoute } from '../routing'
import { drawingLaunch } from './drawing_launch'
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

/**
 * Starts the drawing application. If the user has to do something first, the client's own screen opens.
 * The start can take seconds, so not if the user has left the screen or has an unsaved form by then.
 */
async function startDrawing() {
  const { column, tab } = tdRoute
  const mayInterrupt = () => tdRoute.column === column && tdRoute.tab === tab && !isWriting()
  await drawingLaunch.start(mayInterrupt)
  if (drawingLaunch.isOpen() && mayInterrupt()) goTo('apps/drawing')
}

interface Jump {
  /** As things are now. Where it is false, the client has a screen of its own for it. */
  leadsOut: () => boolean
  go: () => Promise<unknown>
}

const always = () => true

const JUMPS: Readonly<Record<string, Jump>> = Object.freeze({
  fenxi: {
    leadsOut: always,
    go: () => openInBrowser(tdFenxiUrl('/td/overview/1'), '分析系统', 'fenxi'),
  },
  ribao: {
    leadsOut: always,
    go: () => openInBrowser(dailyReportUrl(), '每日日报', 'ribao'),
  },
  order_upload: {
    leadsOut: () => !orderAllowed(),
    go: () => openInBrowser(orderSiteUrl(), '订单上传', 'order_upload'),
  },
  selection: {
    leadsOut: () => tdRoleOf(store.auth.me) !== 'admin',
    go: () => openInBrowser(siteEntryUrl('ai'), '选品中心', 'xuanpin'),
  },
  draw: { leadsOut: always, go: startDrawing },
})

/** What a column jumps by; the same as its own name for most. */
export const jumpKeyOfColumn = (column: string) => (column === 'report' ? 'order_upload' : column)

/** Whether a column leads out of the window now; the menu says so beside its name. */
export const isJumpColumn = (column: string) =>
  lookup(JUMPS, jumpKeyOfColumn(column))?.leadsOut() ?? false

/** Follows a jump key; false when the column's own screen is to be opened instead. */
export async function tdJump(key: string): Promise<boolean> {
  const jump = lookup(JUMPS, key)
  if (!jump?.leadsOut()) return false
  await jump.go()
  return true
}
