/** URLs of the analysis site, with an allow-list of its pages. */
import { fenxiViewUrl } from '../../../core/links'
import { lookup } from '../../../core/tools/readers'
import type { Me } from '../../../shared/records'
import { caliberParam } from '../../base/top_bar_state/calibers'
import type { OrderMetric } from '../../base/top_bar_state/calibers'

const words = (text: string): ReadonlySet<string> => new Set(text.split(' '))

const PLAIN_PATHS = words(
  '/ /todo /promo /customer /fin /company-profit /system /overview /hq-dashboard',
)

const PAGES: readonly (readonly [RegExp, ReadonlySet<string>])[] = [
  [
    /^\/go\/([^/]+)$/,
    words(
      'stock_clear todo todo-feedback ai_brief cust_follow ar_collect cust_first stock ship ' +
        'after_sale promo promo_budget monthly data gate run reason shop goods',
    ),
  ],
  [
    /^\/v4-([^/]+)$/,
    words('desk biz promo cust goods fulfil fin review quality group usage blind more ai-brief'),
  ],
  [
    /^\/v5\/([a-z-]+)(?:\/\d+)?$/,
    words(
      'daily group desk board business profit cash customers arrears promotion goods peers ' +
        'warehouse fulfil work decisions quality chain knowledge ask system',
    ),
  ],
  [
    /^\/td\/([a-z-]+)\/\d+$/,
    words(
      'overview customers promotion products intelligence fulfillment finance decisions quality ' +
        'settings',
    ),
  ],
  [/^\/td\/object\/([a-z]+)\/[^/]+$/, words('customer shop product promo company supplier')],
]

/** Maps the client's short names of pages to their names on the analysis site. */
const SHORT_NAMES: Readonly<Record<string, string>> = Object.freeze({
  biz: 'business',
  promo: 'promotion',
  cust: 'customers',
  review: 'work',
  fin: 'profit',
  bizstatus: 'daily',
  'ai-brief': 'desk',
  usage: 'system',
  blind: 'quality',
})

const isKnownPage = (path: string) =>
  PLAIN_PATHS.has(path) || PAGES.some(([form, names]) => names.has(form.exec(path)?.[1] ?? ''))

/** Characters that could make a browser open a different address from the one checked here. */
const MISLEADING = /[\u0000-\u0020\\]|^\/\//

/** The URL of a page on the site; null if the page isn't on the allow-list. */
export function fenxiPathUrl(root: string, page: string, company: string | null): URL | null {
  if (MISLEADING.test(page)) return null
  const address = /^(\/|https:\/\/)/.test(page) ? page : `/v4-${page}`
  if (!URL.canParse(address, root)) return null
  const url = new URL(address, root)
  if (url.origin !== new URL(root).origin || url.username || url.password) return null
  if (!isKnownPage(url.pathname)) return null
  if (company !== null && company !== 'group' && !url.searchParams.has('company'))
    url.searchParams.set('company', company)
  return url
}

export interface FenxiView {
  readonly root: string
  readonly company: string | null
  readonly metric: OrderMetric
  readonly person: Me | null
}

/**
 * The URL that logs the person in on the site and opens a page with the given company and caliber
 * (口径, paid or shipped orders). The site uses the role that the person views the client as.
 */
export function fenxiEntryUrl(page: string, { root, company, metric, person }: FenxiView) {
  const path = /^\/|:/.test(page) ? page : `/v5/${lookup(SHORT_NAMES, page) ?? page}`
  const url = fenxiPathUrl(root, path, company)
  if (url === null) return null
  url.searchParams.set('caliber', caliberParam(metric))
  const start = new URL('/sso/start', root)
  start.searchParams.set('next', url.pathname + url.search + url.hash)
  return fenxiViewUrl(start.href, person)
}
