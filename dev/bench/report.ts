interface Line {
  readonly what: string
  readonly ratio: number
  readonly limit: number
}

const lines: Line[] = []

export function median(values: readonly number[]): number {
  const sorted = [...values].sort((a, b) => a - b)
  return sorted[Math.floor(sorted.length / 2)] ?? NaN
}

/** Collects the measured ratios and prints them beside their limits. */
export const report = Object.freeze({
  add: (what: string, ratio: number, limit: number) => void lines.push({ what, ratio, limit }),
  print() {
    const rows = lines.map(({ what, ratio, limit }) => ({
      what,
      measured: Number(ratio.toFixed(2)),
      limit,
      result: ratio <= limit ? 'ok' : 'TOO HIGH',
    }))
    console.table(rows)
  },
})
