/** Opens the analysis site's overview for the user's current company and caliber (口径). */
import { computed, reactive, shallowRef } from 'vue'
import { COMPANIES, companyShortName } from '../../../../core/companies'
import { fenxiViewUrl } from '../../../../core/links'
import { shanghaiNow } from '../../../../core/tools/days'
import { lookup } from '../../../../core/tools/readers'
import type { LinkAction } from '../../../../shared/records'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { roleNameOf, tdRoleOf } from '../../../base/roles'
import { caliberParam, caliberWordOf } from '../../../base/top_bar_state/calibers'
import type { tdView } from '../../../base/top_bar_state/td_view'
import { fenxiPathUrl } from '../../../routes/external_sites/fenxi_addresses'
import { HANDED_OVER, NOT_OPENED, openingsKey, readRecent, addOpening } from './recent_openings'

const OVERVIEW = '/v5/desk'

const WHO_SEES: Readonly<Record<string, string>> = Object.freeze({
  operator: '运营看本公司，财务类数字不下发；其余经营数都能看。',
  boss: '分公司老板只看本公司，含利润和成本；看不到别家的数。',
  admin: '平台管理员只读，能切到各个身份看，不替人办。',
})
/**
 * Used for a role that has no entry in WHO_SEES, such as hq.
 */
const ALL_SEE = '总部能看五家，可合计、排名、对比；分公司之间严格隔离。'

/**
 * Converts a company code to the analysis site's. Undefined for unknown codes and for HQ, the OA
 * code of head office.
 */
const siteCodeOf = (company: string) =>
  COMPANIES.find(({ id, oaId }) => id === company || (oaId === company && oaId !== 'HQ'))?.id

export interface EntryDeps extends Pick<ScreenDeps, 'person' | 'toast' | 'now'> {
  /** The selection in the top bar. */
  readonly view: Pick<typeof tdView, 'company' | 'caliber'>
  /**
   * Null if no address is known; open then shows an error and records nothing.
   */
  readonly siteRoot: () => string | null
  /**
   * The kind "browser" counts as opened. Another kind, or a rejection, is recorded as a failure.
   */
  readonly openLink: (url: string) => Promise<LinkAction>
  /** Called when the site's address has been passed to the browser. */
  readonly noteOpened: () => void
}

export function createAnalysisEntry(deps: EntryDeps) {
  const { person, toast, now, view, siteRoot, openLink, noteOpened } = deps
  // The key and the stored list are read once, at creation, so a model belongs to the person
  // present then. Role, company and scope are computed and follow later changes.
  const key = openingsKey(person()?.person_no)
  const recent = shallowRef(readRecent(key))
  const role = computed(() => tdRoleOf(person()))

  /** The company whose figures the site will show; null for the whole group. */
  const company = computed(() => {
    const me = person()
    // Comes before the role check, so that someone viewing as another person gets that person's
    // company and not the top bar's selection. An empty view_company_id falls back to company_id.
    if (me?.viewing_as === true) return me.view_company_id || me.company_id || null
    // Head office alone follows the top bar; other roles keep their own company whatever is
    // selected there.
    if (me && role.value === 'hq') return view.company === 'group' ? null : view.company
    return me?.company_id || null
  })
  // Null means the whole group and isn't unknown. HQ is unknown, because siteCodeOf has no code
  // for it.
  const isUnknownCompany = () => company.value !== null && siteCodeOf(company.value) === undefined

  function urlOf(path: string): string | null {
    const root = siteRoot()
    if (root === null || isUnknownCompany()) return null
    // For the whole group null is passed on and the address has no company parameter; SH02 becomes
    // company=yuanfan.
    const url = fenxiPathUrl(root, path, company.value && (siteCodeOf(company.value) ?? null))
    // Must be set before fenxiViewUrl, which for a viewed person wraps the whole address in next.
    // Added later, the caliber would end up outside the page's own address.
    url?.searchParams.set('caliber', caliberParam(view.caliber))
    return url && fenxiViewUrl(url.href, person())
  }

  async function open(from = '菜单 · 经营分析') {
    const url = urlOf(OVERVIEW)
    if (url === null) {
      // urlOf returns null for several reasons, so the company is checked again here to pick the
      // message. An unknown company takes precedence over a missing address.
      toast.error(
        isUnknownCompany()
          ? '本公司编号没有分析系统对应关系，未传入公司范围'
          : '分析系统的地址没登记，请联系管理员',
      )
      return
    }
    // A rejection becomes null, so it gets the same toast and record as a link that wasn't opened.
    const action = await openLink(url).catch(() => null)
    const isOpened = action?.kind === 'browser'
    if (isOpened) {
      toast.info('已交给浏览器打开经营总览；页面加载结果请在浏览器查看')
      noteOpened()
    } else toast.error('分析系统暂时打不开，请联系管理员')
    const at = shanghaiNow(now())
    // The list is read after the wait, not before it, so an opening that finished in the meantime
    // stays in it.
    recent.value = addOpening(key, recent.value, {
      key: String(now()),
      at: `${at.date} ${at.time}`,
      from,
      to: '经营总览',
      result: isOpened ? HANDED_OVER : NOT_OPENED,
      tone: isOpened ? 'success' : 'danger',
    })
  }

  return reactive({
    recent,
    role,
    scope: computed(() =>
      company.value === null
        ? '全集团'
        : `${companyShortName(company.value, company.value)}（本公司）`,
    ),
    identity: computed(() => roleNameOf(person())),
    caliber: computed(() => caliberWordOf('name', view.caliber)),
    whoSees: computed(() => lookup(WHO_SEES, role.value) ?? ALL_SEE),
    seesProfit: computed(() => role.value === 'hq' || role.value === 'boss'),
    open,
  })
}
