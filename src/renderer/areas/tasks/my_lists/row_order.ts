/** Filters, sorts and groups the rows of the lists. */
import { groupBy } from '../../../../core/tools/group_by'
import { TIERS } from '../shared/tiers'
import type { Tier } from '../shared/tiers'
import type { ListRowEntry } from './rows_load'
import {
  inThemeBucket,
  isRowEnded,
  themeRowOwners,
  themeRowStore,
  themeRowTitle,
  themeTaskNumber,
} from './theme_lists/theme_row'
import type { Bucket } from './theme_lists/theme_row'
import { companyLabel } from './theme_lists/theme_texts'

export interface RowFilters {
  readonly tier: Tier | ''
  readonly bucket: Bucket
  /** Empty for all owners. */
  readonly ownerId: number | string
  readonly keyword: string
}

const searchText = ({ row, list }: ListRowEntry) =>
  themeRowTitle(row) +
  themeRowStore(row) +
  themeRowOwners(row) +
  row.businessKey +
  companyLabel(list.companyId) +
  row.tasks.map(themeTaskNumber).join(' ')

export function wantedEntries(
  entries: readonly ListRowEntry[],
  { tier, bucket, ownerId, keyword }: RowFilters,
): ListRowEntry[] {
  const wanted = keyword.trim()
  const owner = ownerId === '' ? null : Number(ownerId)
  return entries.filter((entry) => {
    const { row } = entry
    if (tier !== '' && row.tier !== tier) return false
    if (!inThemeBucket(row, bucket)) return false
    if (owner !== null && !row.tasks.some(({ assigneeId }) => assigneeId === owner)) return false
    return wanted === '' || searchText(entry).includes(wanted)
  })
}

/** Whether a row is overdue, has become worse or has recurred. Cards show such rows first. */
const standsOut = ({ row }: ListRowEntry) =>
  row.overdue || row.changeMarker === 'worsened' || row.changeMarker === 'recur'
const scoreOf = ({ row }: ListRowEntry) => row.sortScore ?? -Infinity
const higherFirst = (a: number, b: number) => (a === b ? 0 : b - a)

/** Puts the most urgent rows first; equal rows keep the service's order. */
export const sortEntries = (entries: readonly ListRowEntry[], isCompact: boolean) =>
  entries.toSorted((a, b) =>
    isCompact
      ? Number(standsOut(b)) - Number(standsOut(a)) || higherFirst(scoreOf(a), scoreOf(b))
      : TIERS.indexOf(a.row.tier) - TIERS.indexOf(b.row.tier) ||
        Number(b.row.overdue) - Number(a.row.overdue),
  )

export interface OwnerOption {
  readonly value: number | string
  readonly label: string
}

/** The people who have tasks in these rows. If a name differs between tasks, the last is used. */
export function ownersIn(entries: readonly ListRowEntry[]): OwnerOption[] {
  const names = new Map<number, string>()
  for (const { row } of entries)
    for (const { assigneeId, assigneeName } of row.tasks)
      if (assigneeId !== null && assigneeName) names.set(assigneeId, assigneeName)
  return [...names].map(([value, label]) => ({ value, label }))
}

export interface SharedGroup {
  readonly company: string
  readonly total: number
  readonly open: number
  readonly owners: string
}

/** Summarises the rows by company for the 班组共享 panel. */
export function sharedGroups(entries: readonly ListRowEntry[]): SharedGroup[] {
  const companies = groupBy(entries, ({ list }) => list.companyId)
  return [...companies].map(([company, own]) => {
    const owners = new Set(own.flatMap(({ row }) => row.ownerNames))
    return {
      company,
      total: own.length,
      open: own.filter(({ row }) => !isRowEnded(row)).length,
      owners: [...owners].join('、') || '未分配',
    }
  })
}
