export type RowKey = string | number

/** Whether all, some or none of the given rows are ticked. */
export function ticksAmong(ticked: ReadonlySet<RowKey>, keys: readonly RowKey[]) {
  const count = keys.reduce<number>((sum, key) => sum + (ticked.has(key) ? 1 : 0), 0)
  return count === 0 ? 'none' : count === keys.length ? 'all' : 'some'
}

/** Returns the ticks after ticking or unticking some rows. All other rows keep their ticks. */
export function withTicks(ticked: ReadonlySet<RowKey>, keys: readonly RowKey[], on: boolean) {
  const next = new Set(ticked)
  for (const key of keys) {
    if (on) next.add(key)
    else next.delete(key)
  }
  return next
}
