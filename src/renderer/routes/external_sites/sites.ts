/** The sister sites of the OA. Their hosts are settings of the installation. */
import { lookup } from '../../../core/tools/readers'
import { siteOpen, track } from '../../base/requests/usage'
import type { Site } from '../../base/requests/usage'
import { store } from '../../base/store'
import { toast } from '../../base/toasts'

const ENTRY_PATHS: Readonly<Record<string, string>> = Object.freeze({
  fenxi: '/sso/start',
  id: '/account',
  ai: '/api/sso/start',
})

/** The root of a site: the first known host whose name begins with the site's key. */
export function siteUrl(site: string): string | null {
  const host = store.info?.linkHosts.find((each) => each.split('.', 1)[0] === site)
  return host === undefined ? null : `https://${host}`
}

/** Where people enter a site: the page that signs them in without asking again. */
export function siteEntryUrl(site: string): string | null {
  const root = siteUrl(site)
  return root === null ? null : root + (lookup(ENTRY_PATHS, site) ?? '')
}

/** Follows a link that came with a message or an answer; the client decides where it may lead. */
export async function followLink(url: string) {
  const action = await mv.openLink(url).catch(() => null)
  if (action === null || action.kind === 'blocked') toast.error('这个链接不能打开')
}

/** Why a site did not open: it has no address, the client may not lead there, or something else. */
export type SiteOpening = 'ok' | 'unknown' | 'blocked' | 'failed'

/** Opens a site in the system browser, says how that went and answers it. */
export async function openInBrowser(
  url: string | null,
  name: string,
  site: Site,
  openedText = `已在浏览器打开${name}`,
): Promise<SiteOpening> {
  if (url === null) {
    toast.error(`${name}的地址没登记，请联系管理员`)
    return 'unknown'
  }
  const action = await mv.openLink(url).catch(() => null)
  if (action?.kind === 'browser') {
    track(siteOpen(site))
    toast.info(openedText)
    return 'ok'
  }
  toast.error(`${name}暂时打不开，请联系管理员`)
  return action?.kind === 'blocked' ? 'blocked' : 'failed'
}
