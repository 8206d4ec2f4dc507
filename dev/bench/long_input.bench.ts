/**
 * Work that grows with its input must grow no faster. A screen with long lists says in its
 * `long_input.ts` what they are and what is done with them.
 */
import { afterAll, test } from 'vitest'
import { report } from './report'

interface LongInput {
  readonly what: string
  /** Prepares an input of this size; answers the work that is measured. */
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
 * What a small input takes. As many as make a large one are prepared together, so that clearing
 * memory and fetching from it count alike.
 */
async function few({ work }: LongInput) {
  const inputs: (() => unknown)[] = []
  while (inputs.length < TIMES) inputs.push(await work(SMALL))
  let sum = 0
  for (const input of inputs) sum += await timeOf(input)
  return sum / TIMES
}

test.each(Object.values(ALL))('the work of growing $what', async (growth) => {
  let [small, large] = [Infinity, Infinity]
  // Other work on the computer only ever adds to a run, so the best ones count.
  for (let run = 0; run < 30; run += 1) {
    small = Math.min(small, await few(growth))
    large = Math.min(large, await timeOf(await growth.work(SMALL * TIMES)))
  }
  report.add(`work: 5,000 ${growth.what} ÷ 1,000`, large / small, 6)
})
