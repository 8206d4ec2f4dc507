import { setTimeout as wait } from 'node:timers/promises'

/** How the system says that somebody else has the file open. */
const HELD = ['EBUSY', 'EPERM', 'EACCES']
/** Milliseconds between the tries, about a second and a half in all. */
const PAUSES = [50, 100, 200, 400, 800]

const isHeld = (error: unknown) =>
  error instanceof Error && 'code' in error && HELD.includes(String(error.code))

/** Does something with a file, again if need be: virus scanners hold a new one for a moment. */
export async function retryWhileLocked<T>(step: () => T | Promise<T>): Promise<T> {
  for (const pause of PAUSES) {
    try {
      return await step()
    } catch (error) {
      if (!isHeld(error)) throw error
    }
    await wait(pause)
  }
  return step()
}
