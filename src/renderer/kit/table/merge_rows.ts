import type { RowKey } from './table_ticks'

export interface ListRow<Row> {
  readonly key: RowKey
  readonly row: Row
  /** True for a removed row that is still shown, paler, while the pointer is over the list. */
  readonly isRemoved: boolean
}

/**
 * Merges the rows of a changed list into its old order. Removed rows stay in place, and each added
 * row is put after the row that precedes it in the new list.
 */
export function mergeRows<Row>(
  before: readonly ListRow<Row>[],
  now: readonly ListRow<Row>[],
): readonly ListRow<Row>[] {
  const current = new Map(now.map((entry) => [entry.key, entry]))
  const known = new Set(before.map(({ key }) => key))
  const first: ListRow<Row>[] = []
  const added = new Map<RowKey, ListRow<Row>[]>()
  let following = first
  for (const entry of now) {
    if (known.has(entry.key)) added.set(entry.key, (following = []))
    else following.push(entry)
  }
  return [
    ...first,
    ...before.flatMap((entry) => [
      current.get(entry.key) ?? { ...entry, isRemoved: true },
      ...(added.get(entry.key) ?? []),
    ]),
  ]
}

/** The longest increasing subsequence of `places`: the rows that kept their order. */
export function longestIncreasing(places: readonly number[]): ReadonlySet<number> {
  const longest = (runs: readonly (readonly number[])[]) =>
    runs.reduce((best, run) => (run.length >= best.length ? run : best), [])
  const runs: (readonly number[])[] = []
  for (const place of places)
    runs.push([...longest(runs.filter((run) => (run.at(-1) ?? 0) < place)), place])
  return new Set(longest(runs))
}
