import { setTimeout as wait } from 'node:timers/promises'

/** Error codes for a file that another program has open. */
const LOCK_ERRORS = ['EBUSY', 'EPERM', 'EACCES']
/** Milliseconds between attempts, about 1.5 seconds in total. */
const PAUSES = [50, 100, 200, 400, 800]

const isLocked = (error: unknown) =>
  error instanceof Error && 'code' in error && LOCK_ERRORS.includes(String(error.code))

/** Retries a file operation while the file is locked: virus scanners briefly lock new files. */
export async function retryWhileLocked<T>(step: () => T | Promise<T>): Promise<T> {
  for (const pause of PAUSES) {
    try {
      return await step()
    } catch (error) {
      if (!isLocked(error)) throw error
    }
    await wait(pause)
  }
  return step()
}
