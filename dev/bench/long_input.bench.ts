/**
 * Measures how much longer a list of 5,000 entries takes to process than a list of 1,000. The
 * `long_input.ts` of a screen defines its list and the work to measure.
 */
import { afterAll, test } from 'vitest'
import { report } from './report'

interface LongInput {
  readonly what: string
  /** Prepares an input of this size and returns the work to measure. */
  readonly work: (size: number) => Promise<() => unknown>
}

const ALL = import.meta.glob<LongInput>('../../src/renderer/areas/**/long_input.ts', {
  eager: true,
  import: 'longInput',
})
const SMALL = 1000
const TIMES = 5

afterAll(report.print)

async function timeOf(work: () => unknown) {
  const begun = performance.now()
  await work()
  return performance.now() - begun
}

/**
 * The average time for a small input. Several are prepared, which together are as long as the large
 * input, so that memory allocation and garbage collection affect both sizes alike.
 */
async function averageOfSmall({ work }: LongInput) {
  const inputs: (() => unknown)[] = []
  while (inputs.length < TIMES) inputs.push(await work(SMALL))
  let sum = 0
  for (const input of inputs) sum += await timeOf(input)
  return sum / TIMES
}

test.each(Object.values(ALL))('time for 5,000 $what compared with 1,000', async (growth) => {
  let [small, large] = [Infinity, Infinity]
  // Other processes only ever slow a run down, so the fastest runs count.
  for (let run = 0; run < 30; run += 1) {
    small = Math.min(small, await averageOfSmall(growth))
    large = Math.min(large, await timeOf(await growth.work(SMALL * TIMES)))
  }
  report.add(`work: 5,000 ${growth.what} ÷ 1,000`, large / small, 6)
})
