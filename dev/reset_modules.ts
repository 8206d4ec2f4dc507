/**
 * The test files of one worker share what they import. So each one begins with stores that
 * nobody touched, and its timers end with it: a late one would call into the next file.
 */
import { afterAll, vi } from 'vitest'

vi.resetModules()

const { setTimeout } = globalThis
const started: NodeJS.Timeout[] = []

function startNoted(...args: Parameters<typeof setTimeout>) {
  const timer = setTimeout(...args)
  started.push(timer)
  return timer
}
globalThis.setTimeout = Object.assign(startNoted, setTimeout)

afterAll(() => {
  globalThis.setTimeout = setTimeout
  // Node's own timers never keep a process waiting; it needs them to the end.
  started.filter((timer) => timer.hasRef()).forEach(clearTimeout)
})
