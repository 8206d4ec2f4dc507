import type { RowKey } from './table_ticks'

/** The gap above an item where others have been, in pixels; above `null`, below the last. */
export type RowGaps = ReadonlyMap<RowKey | null, number>
export const NO_GAPS: RowGaps = new Map()

interface Seen {
  readonly key: RowKey
  readonly height: number
}

const longest = (runs: readonly (readonly number[])[]) =>
  runs.reduce((best, run) => (run.length >= best.length ? run : best), [])

/** The most of these places that still follow each other: the others have been moved. */
export function longestIncreasing(places: readonly number[]): ReadonlySet<number> {
  const runs: (readonly number[])[] = []
  for (const place of places)
    runs.push([...longest(runs.filter((run) => (run.at(-1) ?? 0) < place)), place])
  return new Set(longest(runs))
}

/**
 * What has gone leaves a gap, as does what has moved elsewhere, so that a hand on its way
 * meets what it was aimed at. What comes there uses up that gap. `seen` is what was in sight, below
 * others or at the list's head; `now` are the keys of all that is left, `heightAt` tells how high one is.
 */
export function leaveGaps(
  gaps: RowGaps,
  seen: readonly Seen[],
  now: readonly RowKey[],
  heightAt: (place: number) => number,
  isAtHead: boolean,
): RowGaps {
  const places = new Map(now.map((key, at) => [key, at]))
  const staying = longestIncreasing(seen.flatMap(({ key }) => places.get(key) ?? []))
  // Nothing is left that could move.
  if (staying.size === 0) return NO_GAPS
  const left = new Map([...gaps].filter(([key]) => key === null || places.has(key)))
  let gap = 0
  // What comes in above those in sight takes no gap of theirs.
  let last = isAtHead ? -1 : Infinity
  for (const { key, height } of seen) {
    const place = places.get(key) ?? -1
    gap += gaps.get(key) ?? 0
    if (staying.has(place)) {
      for (let at = last + 1; at < place; at += 1) gap -= heightAt(at)
      left.set(key, Math.max(0, gap))
      last = place
      gap = 0
    } else {
      left.delete(key)
      gap += height
    }
  }
  const next = now[last + 1] ?? null
  return left.set(next, (left.get(next) ?? 0) + gap)
}

/** A part of a list, in pixels below its top. */
export interface Viewport {
  readonly from: number
  readonly to: number
}

/**
 * What is left of the gaps once all that lies out of sight has gone; `topOf` says where one begins. Of one
 * that fills the sight only what lies above goes, so that the items after it stay where they are.
 */
export function visibleGaps(
  gaps: RowGaps,
  { from, to }: Viewport,
  topOf: (key: RowKey | null) => number,
): RowGaps {
  const left = [...gaps].flatMap(([key, gap]) => {
    const top = topOf(key)
    const rest = top < from ? top + gap - from : Math.min(gap, to - top)
    return rest > 0 ? [[key, rest] as const] : []
  })
  return left.length === 0 ? NO_GAPS : new Map(left)
}
