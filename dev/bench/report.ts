/**
 * Gathers measurements in one array for the whole module, which `add` fills and `print` shows
 * without emptying.
 */
interface Line {
  readonly what: string
  readonly value: number
  readonly limit: number
}

const lines: Line[] = []

/**
 * An even count gives the upper middle value: 3 for 1, 2, 3, 4. No values give NaN.
 */
export function median(values: readonly number[]): number {
  const sorted = [...values].sort((a, b) => a - b)
  return sorted[Math.floor(sorted.length / 2)] ?? NaN
}

/** Collects the measurements of the benchmarks and prints them beside their limits. */
export const report = Object.freeze({
  add: (what: string, value: number, limit: number) => void lines.push({ what, value, limit }),
  print() {
    const rows = lines.map(({ what, value, limit }) => ({
      what,
      measured: Number(value.toFixed(2)),
      limit,
      result: value <= limit ? 'ok' : 'TOO HIGH',
    }))
    console.table(rows)
  },
})
