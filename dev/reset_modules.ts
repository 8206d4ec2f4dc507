/**
 * Unit test files of one worker run in the same process. This gives each file fresh modules, and
 * clears its timeouts at the end, so that a late one can't run during the next file.
 */
import { afterAll, vi } from 'vitest'

vi.resetModules()

const { setTimeout } = globalThis
const started: NodeJS.Timeout[] = []

function startRecorded(...args: Parameters<typeof setTimeout>) {
  const timer = setTimeout(...args)
  started.push(timer)
  return timer
}
globalThis.setTimeout = Object.assign(startRecorded, setTimeout)

afterAll(() => {
  globalThis.setTimeout = setTimeout
  // Keeps Node's own timers, for which `hasRef` is false: `fetch` uses them in the next files, too.
  started.filter((timer) => timer.hasRef()).forEach(clearTimeout)
})
