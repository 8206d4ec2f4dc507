/** Creates the entries of the table: rows, headings of lists and groups, and pagers. */
import { groupBy } from '../../../../core/tools/group_by'
import { needPager } from '../../../kit/table/table_pages'
import type { TablePages } from '../../../kit/table/table_pages'
import type { ListRowEntry } from './rows_load'
import type { ThemeList } from './theme_lists/theme_list'

export interface RowEntry extends ListRowEntry {
  readonly kind: 'row'
  readonly key: number
  /** Whether the row is in a group of rows of the same customer or item. */
  readonly joined: boolean
}

export interface ListHeading {
  readonly kind: 'list'
  readonly key: string
  readonly list: ThemeList
  readonly rows: readonly RowEntry[]
  readonly joined: boolean
  /** Row counts of the customer or item group, as texts; only on the first heading of the group. */
  readonly entity?: { readonly label: string; readonly note: string } | undefined
  /** The number of rows in the list. Only for the card layout. */
  readonly total?: number
  /** Whether the list is expanded. Only for the card layout. */
  readonly isOpen?: boolean
}

export type TableEntry =
  | RowEntry
  | ListHeading
  | { readonly kind: 'pager'; readonly key: string; readonly pages: TablePages }

const entityOf = ({ entity }: ListRowEntry) => entity

/** Moves the rows of the same customer or item to the position of the first of them. */
export function groupedTaskEntries(entries: readonly ListRowEntry[]): ListRowEntry[] {
  const entities = groupBy(entries, entityOf)
  const placed = new Set<string>()
  return entries.flatMap((entry) => {
    const { entity } = entry
    if (entity === null) return [entry]
    if (placed.has(entity)) return []
    placed.add(entity)
    return entities.get(entity) ?? []
  })
}

/** Splits the items into runs of neighbours with the same key. */
function runsOf<T>(items: readonly T[], keyOf: (item: T) => unknown): T[][] {
  const runs: T[][] = []
  let key: unknown
  for (const item of items) {
    const own = keyOf(item)
    const run = runs.at(-1)
    if (run && own === key) run.push(item)
    else runs.push([item])
    key = own
  }
  return runs
}

const rowEntry = (entry: ListRowEntry, joined: boolean): RowEntry => ({
  ...entry,
  kind: 'row',
  key: entry.row.id,
  joined,
})

/**
 * Adds list headings to the rows `shown` on one page; `all` has the rows of every page. Customers
 * and items with a single row form no group, as headings would then take up half the table.
 */
export function groupedTable(
  all: readonly ListRowEntry[],
  shown: readonly ListRowEntry[],
): TableEntry[] {
  const entities = groupBy(all, entityOf)
  const countOf = (entity: string | null) => entities.get(entity)?.length ?? 0
  const groupOf = ({ entity }: ListRowEntry) => (countOf(entity) > 1 ? entity : null)

  return runsOf(shown, groupOf).flatMap((run) => {
    const [first] = run
    const group = first ? groupOf(first) : null
    const count = countOf(group)
    const kind = first?.row.groupKey?.startsWith('customer:') ? '客户' : '商品'
    const heading = {
      label: `同一${kind} ${count} 件`,
      note: `按已载入行${run.length < count ? `，本页 ${run.length} 件` : ''}`,
    }
    return runsOf(run, ({ list }) => list.id).flatMap((own, at): TableEntry[] => {
      const rows = own.map((entry) => rowEntry(entry, group !== null))
      const entity = group !== null && at === 0 ? heading : undefined
      return headed(rows, { entity })
    })
  })
}

/** Puts a list heading above the rows. `createHeadingKeys` replaces its key. */
function headed(rows: readonly RowEntry[], more: Partial<ListHeading>): TableEntry[] {
  const [first] = rows
  if (!first) return []
  const { list, joined } = first
  return [{ kind: 'list', key: `${list.id}-${first.key}`, list, joined, rows, ...more }, ...rows]
}

/**
 * Returns a function that gives each heading the key that it had in the previous table. A heading is
 * recognised by any of its rows, as its first row may have been removed.
 */
export function createHeadingKeys() {
  let keyOfRow: ReadonlyMap<number, string> = new Map()
  let count = 0

  return (entries: readonly TableEntry[]): TableEntry[] => {
    const next = new Map<number, string>()
    const used = new Set<string>()
    const keyed = entries.map((entry) => {
      if (entry.kind !== 'list') return entry
      const known = entry.rows.map(({ key }) => keyOfRow.get(key))
      const key = known.find((each) => each && !used.has(each)) ?? `heading ${(count += 1)}`
      used.add(key)
      for (const row of entry.rows) next.set(row.key, key)
      return { ...entry, key }
    })
    keyOfRow = next
    return keyed
  }
}

export const CARD_ROWS = 5

export interface CardPages extends TablePages {
  readonly shown: readonly ListRowEntry[]
}

/** The card layout: the first rows of each list, or all rows of an expanded list, in pages. */
export const cardTable = (
  entries: readonly ListRowEntry[],
  pagesOf: (list: number) => CardPages | undefined,
): TableEntry[] =>
  [...groupBy(entries, ({ list }) => list.id)].flatMap(([list, own]) => {
    const pages = pagesOf(list)
    const shown = (pages?.shown ?? own.slice(0, CARD_ROWS)).map((entry) => rowEntry(entry, false))
    const card = headed(shown, { total: own.length, isOpen: pages !== undefined })
    return pages && needPager(pages)
      ? [...card, { kind: 'pager', key: `pager ${list}`, pages }]
      : card
  })
