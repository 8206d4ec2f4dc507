/** Groups reminders of the same kind into one row, across companies. */
import { compareChinese } from '../../../../core/tools/collation'
import { groupBy } from '../../../../core/tools/group_by'
import type { AlertClass } from './alert_class'
import type { AlertItem } from './alert_item'

export interface AlertGroup extends AlertClass {
  readonly items: readonly AlertItem[]
  readonly count: number
  /** The number of customers or products in all reminders of the group. */
  readonly memberCount: number
  readonly companies: number
  readonly companyNames: string
  readonly urgent: boolean
  readonly updatedAt: string
  readonly statusText: string
  readonly detailUrl: string | null
  /** The advice that was saved for this kind; empty if there is none. */
  readonly advice: string
}

export interface AlertFilter {
  /** A company's id; empty for all. */
  readonly company: string
  readonly onlyUrgent: boolean
  readonly keyword: string
}
export const NO_FILTER: AlertFilter = Object.freeze({ company: '', onlyUrgent: false, keyword: '' })

export function filteredItems(
  items: readonly AlertItem[],
  { company, onlyUrgent, keyword }: AlertFilter,
): readonly AlertItem[] {
  const wanted = keyword.trim()
  return items.filter(
    (item) =>
      (company === '' || item.companyId === company) &&
      (!onlyUrgent || item.urgent) &&
      (wanted === '' ||
        [
          item.kind.label,
          item.title + item.module + item.companyName + item.detail + item.ownerName,
        ].some((text) => text.includes(wanted))),
  )
}

const distinct = (texts: readonly string[]) => [...new Set(texts.filter(Boolean))]
const companiesOf = (items: readonly AlertItem[]) =>
  distinct(items.map(({ companyId }) => companyId)).length
const sum = (numbers: readonly number[]) => numbers.reduce((total, number) => total + number, 0)

function groupOf(kind: AlertClass, items: readonly AlertItem[], advice: string): AlertGroup {
  const names = distinct(items.map(({ companyName }) => companyName))
  return Object.freeze({
    ...kind,
    items,
    count: items.length,
    memberCount: sum(items.map(({ members }) => members)),
    companies: companiesOf(items),
    companyNames: names.length > 1 ? `${names.length} 家公司` : (names[0] ?? ''),
    urgent: items.some(({ urgent }) => urgent),
    updatedAt: items.reduce((last, { updatedAt }) => (updatedAt > last ? updatedAt : last), ''),
    statusText: distinct(items.map(({ statusLabel }) => statusLabel)).join('、') || '—',
    detailUrl: items.find(({ detailUrl }) => detailUrl !== null)?.detailUrl ?? null,
    advice,
  })
}

const inOrder = (one: AlertGroup, other: AlertGroup) =>
  one.rank - other.rank ||
  Number(other.urgent) - Number(one.urgent) ||
  other.count - one.count ||
  compareChinese(one.label, other.label)

export const groupsOf = (
  items: readonly AlertItem[],
  adviceOf: (kind: string) => string,
): readonly AlertGroup[] =>
  [...groupBy(items, ({ kind }) => kind.key).values()]
    .flatMap((same) => (same[0] ? groupOf(same[0].kind, same, adviceOf(same[0].kind.key)) : []))
    .sort(inOrder)

export const statsOf = (groups: readonly AlertGroup[]) => ({
  groups: groups.length,
  reminders: sum(groups.map(({ count }) => count)),
  members: sum(groups.map(({ memberCount }) => memberCount)),
  companies: companiesOf(groups.flatMap(({ items }) => items)),
  urgent: groups.filter(({ urgent }) => urgent).length,
  advice: groups.filter(({ advice }) => advice !== '').length,
})
export type AlertStats = ReturnType<typeof statsOf>

export const companyOptions = (items: readonly AlertItem[]) => [
  { value: '', label: '全部公司' },
  ...Array.from(
    new Map(items.map(({ companyId, companyName }) => [companyId, companyName])),
    ([value, label]) => ({ value, label }),
  ).filter(({ value }) => value !== ''),
]

export interface LinkDeps {
  readonly company: string
  /** The address of a page of the analysis site; null if there is none. */
  readonly fenxiUrl: (page: string, company: string | null) => string | null
}

/**
 * Returns the address at which the analysis site shows a kind of reminder. `detailUrl` is the link
 * of the selected reminder. Without `detailUrl`, the first link among the reminders is used if all
 * of them belong to one company. If there is no such link, the page of the kind is used.
 */
export function analysisLinkOf(
  group: AlertGroup,
  { company, fenxiUrl }: LinkDeps,
  detailUrl: string | null = null,
): string | null {
  const page = detailUrl ?? (group.companies === 1 ? group.detailUrl : null) ?? group.pagePath
  if (page === null || /^https?:\/\//i.test(page)) return page
  return fenxiUrl(page.startsWith('/') ? page : `/${page}`, company || null)
}
