import { fenxiViewUrl } from '../../core/links'
import type { LinkAction, Me } from '../../shared/records'
import type { AppConfig } from '../config/config'
import { resolveLinkAction } from './link_action'

export interface LinkOpenerDeps {
  readonly config: Pick<AppConfig, 'link_allowed_hosts' | 'api_base_url'>
  readonly person: () => Me | null
  readonly openExternal: (url: string) => Promise<void>
  /** Milliseconds of a monotonic clock, such as `performance.now()`. */
  readonly now: () => number
  readonly openPage: (action: Extract<LinkAction, { kind: 'page' }>) => void
}

/** Within this time, a second click on the same link doesn't open the browser again. */
const DOUBLE_CLICK_MS = 1000

const isAnalysisSite = (url: string) => new URL(url).hostname.startsWith('fenxi.')

/** Makes the function that opens a link of a message, task or screen and returns what it opened. */
export function createLinkOpener({ config, person, openExternal, openPage, now }: LinkOpenerDeps) {
  const resolve = (raw: unknown) =>
    resolveLinkAction(raw, config.link_allowed_hosts, config.api_base_url)

  let last = { url: '', at: -Infinity, opened: Promise.resolve() }
  /** The second click of a double click gets the result of the first. */
  function openOnce(url: string) {
    if (url !== last.url || now() - last.at >= DOUBLE_CLICK_MS)
      last = { url, at: now(), opened: openExternal(url) }
    return last.opened
  }

  return async (raw: unknown): Promise<LinkAction> => {
    const linked = resolve(raw)
    const action =
      linked.kind === 'browser' && isAnalysisSite(linked.url)
        ? resolve(fenxiViewUrl(linked.url, person()))
        : linked
    if (action.kind === 'browser') await openOnce(action.url)
    if (action.kind === 'page') openPage(action)
    return action
  }
}
