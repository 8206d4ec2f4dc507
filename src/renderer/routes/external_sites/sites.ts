/** The group's other websites. Their hosts are settings of the installation. */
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

/**
 * The root URL of a site; null if its host is unknown. The site's name, such as `fenxi`, is the
 * first part of its host name.
 */
export function siteUrl(site: string): string | null {
  const host = store.info?.linkHosts.find((each) => each.split('.', 1)[0] === site)
  return host === undefined ? null : `https://${host}`
}

/** The URL at which the client opens a site. For some sites it starts the single sign-on. */
export function siteEntryUrl(site: string): string | null {
  const root = siteUrl(site)
  return root === null ? null : root + (lookup(ENTRY_PATHS, site) ?? '')
}

/** Opens a link, such as one in a message. Shows an error if the link can't be opened. */
export async function followLink(url: string) {
  const action = await mv.openLink(url).catch(() => null)
  if (action === null || action.kind === 'blocked') toast.error('这个链接不能打开')
}

/**
 * `unknown`: there is no URL to open. `blocked`: the client may not open it. `failed`: any other
 * error.
 */
export type SiteOpening = 'ok' | 'unknown' | 'blocked' | 'failed'

/** Opens a site in the default browser and shows the result in a toast. */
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
