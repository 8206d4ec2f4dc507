/**
 * Filters for the inbox: whose messages are loaded, which of them a screen shows, and the entries
 * of its side list.
 */
import { fmtNum } from '../../../../core/tools/numbers'
import type { Me } from '../../../../shared/records'
import { companyIdOf, tdRoleOf } from '../../../base/roles'
import type { SideOption } from '../../../kit/screen/side_list.vue'
import type { Msg } from '../records/message'
import type { HubScope } from '../shared/hub_api'

export type MessageTab = 'all' | 'biz' | 'data' | 'nudge' | 'system'

/**
 * The fields that the side list can filter by. A filter is written as name:value, such as
 * "type:biz".
 */
const FACETS: Readonly<Record<string, (message: Msg) => unknown>> = Object.freeze({
  type: ({ type }) => type,
  category: ({ category }) => category,
  company: ({ companyId }) => companyId,
  'company-name': ({ company }) => company,
})

function facetTest(facet: string): ((message: Msg) => boolean) | null {
  const [name = '', ...rest] = facet.split(':')
  const valueOf = Object.hasOwn(FACETS, name) ? FACETS[name] : undefined
  const wanted = rest.join(':')
  return valueOf && rest.length > 0 ? (message) => valueOf(message) === wanted : null
}

const searchText = ({ id, title, body, company, domain }: Msg) =>
  `${id} ${title}${body}${company}${domain}`

export interface MessageFilter {
  readonly facet: string
  readonly keyword: string
}

export function wantedRows(
  items: readonly Msg[],
  tab: MessageTab,
  filter: MessageFilter,
): readonly Msg[] {
  const keyword = filter.keyword.trim()
  // The data status screen applies its company filter to the data sources instead.
  const isOther = tab === 'data' && filter.facet.startsWith('company-name:')
  const fits = isOther ? null : facetTest(filter.facet)
  if (tab === 'all' && !fits && !keyword) return items
  return items.filter(
    (message) =>
      (tab === 'all' || message.type === tab) &&
      (!fits || fits(message)) &&
      (!keyword || searchText(message).includes(keyword)),
  )
}

/**
 * The company and shop whose messages are loaded, as selected in the top bar. The selected company
 * counts only for head office and administrators; everybody else gets their own. Null for a person
 * without a company.
 */
export function inboxScope(me: Me | null, view: HubScope): HubScope | null {
  const role = tdRoleOf(me)
  const company = role === 'hq' || role === 'admin' ? view.company : companyIdOf(me)
  return company === null ? null : { company, shop: view.shop }
}

interface Tally {
  total: number
  unread: number
}

export function tallyBy(rows: readonly Msg[], keyOf: (message: Msg) => string) {
  const tallies = new Map<string, Tally>()
  for (const message of rows) {
    const key = keyOf(message)
    const tally = tallies.get(key) ?? { total: 0, unread: 0 }
    tally.total += 1
    if (!message.read) tally.unread += 1
    tallies.set(key, tally)
  }
  return tallies
}

/** Makes a side list entry that counts the unread rows, or all rows if none is unread. */
export function sideOption(value: string, label: string, { total, unread }: Tally): SideOption {
  const waiting = unread > 0
  const text = `未读 ${fmtNum(unread)} 组`
  return {
    value,
    label,
    count: waiting ? text : fmtNum(total),
    countTip: `共 ${fmtNum(total)} 件${waiting ? `，${text}` : ''}`,
    waiting,
  }
}

/** Side list entries for the companies among the rows. */
export const companyOptions = (rows: readonly Msg[]): SideOption[] =>
  [...tallyBy(rows, ({ company }) => company)].map(([name, tally]) =>
    sideOption(`company-name:${name}`, name, tally),
  )
