/** Entries of the side menu that open another website or the drawing application. */
import { fenxiViewUrl } from '../../../core/links'
import { lookup } from '../../../core/tools/readers'
import { tdRoleOf } from '../../base/roles'
import { store } from '../../base/store'
import { hasUnsavedForms } from '../../kit/dialogs/open_forms'
import { orderAllowed } from '../order_status'
import { goTo } from '../routing'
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
 * Starts the drawing application. If a dialog opens, such as the one for an installation, the screen
 * 智能绘图 opens below it, unless a form has unsaved input.
 */
async function startDrawing() {
  await drawingLaunch.start()
  if (drawingLaunch.isOpen() && !hasUnsavedForms()) goTo('apps/drawing')
}

interface Jump {
  /** Whether the entry leaves the client for this person. If not, it opens a client screen. */
  isExternal: () => boolean
  open: () => Promise<unknown>
}

const always = () => true

const JUMPS: Readonly<Record<string, Jump>> = Object.freeze({
  fenxi: {
    isExternal: always,
    open: () => openInBrowser(tdFenxiUrl('/td/overview/1'), '分析系统', 'fenxi'),
  },
  ribao: {
    isExternal: always,
    open: () => openInBrowser(dailyReportUrl(), '每日日报', 'ribao'),
  },
  order_upload: {
    isExternal: () => !orderAllowed(),
    open: () => openInBrowser(orderSiteUrl(), '订单上传', 'order_upload'),
  },
  selection: {
    isExternal: () => tdRoleOf(store.auth.me) !== 'admin',
    open: () => openInBrowser(siteEntryUrl('ai'), '选品中心', 'xuanpin'),
  },
  draw: { isExternal: always, open: startDrawing },
})

/** The key in `JUMPS` for a menu column: the column's id, except for 订单上传. */
export const jumpKeyOfColumn = (column: string) => (column === 'report' ? 'order_upload' : column)

/** Whether a menu column opens something outside the client. The menu marks it with 跳转. */
export const isJumpColumn = (column: string) =>
  lookup(JUMPS, jumpKeyOfColumn(column))?.isExternal() ?? false

/**
 * Opens the site or program for a key of `JUMPS`. Resolves to false if the caller has to open the
 * client's own screen instead.
 */
export async function tdJump(key: string): Promise<boolean> {
  const jump = lookup(JUMPS, key)
  if (!jump?.isExternal()) return false
  await jump.open()
  return true
}
