export type RowKey = string | number

/** How many of the rows on offer are ticked. */
export function ticksAmong(ticked: ReadonlySet<RowKey>, offered: readonly RowKey[]) {
  const count = offered.reduce<number>((sum, key) => sum + (ticked.has(key) ? 1 : 0), 0)
  return count === 0 ? 'none' : count === offered.length ? 'all' : 'some'
}

/** The ticks after these rows were ticked or unticked. Ticks on all other rows stay. */
export function withTicks(ticked: ReadonlySet<RowKey>, keys: readonly RowKey[], on: boolean) {
  const next = new Set(ticked)
  for (const key of keys) {
    if (on) next.add(key)
    else next.delete(key)
  }
  return next
}
