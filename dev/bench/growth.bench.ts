/**
 * Work that grows with its input must grow no faster. A screen with long lists says in its
 * `growth.ts` what they are and what is done with them.
 */
import { afterAll, test } from 'vitest'
import { report } from './report'

interface Growth {
  readonly what: string
  /** Prepares an input of this size; answers the work that is measured. */
  readonly work: (size: number) => Promise<() => unknown>
}

const ALL = import.meta.glob<Growth>('../../src/renderer/areas/**/growth.ts', {
  eager: true,
  import: 'growth',
})
const SMALL = 1000
const TIMES = 5

afterAll(report.print)

async function timeOf(work: () => unknown) {
  const begun = performance.now()
  await work()
  return performance.now() - begun
}

/** What a small input takes; as many as make a large one, so that clearing memory counts alike. */
async function few({ work }: Growth) {
  let sum = 0
  for (let input = 0; input < TIMES; input += 1) sum += await timeOf(await work(SMALL))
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
