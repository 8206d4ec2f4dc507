import { appendFileSync, mkdirSync } from 'node:fs'
import { dirname } from 'node:path'

/** Makes a function that appends the time and a text to a log file, as one line. */
export function createLineLog(file: string, now: () => number) {
  return (text: string) => {
    mkdirSync(dirname(file), { recursive: true })
    appendFileSync(file, `${new Date(now()).toISOString()} ${text}\n`)
  }
}
