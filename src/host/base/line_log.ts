import { appendFileSync, mkdirSync } from 'node:fs'
import { dirname } from 'node:path'

/** One line for each event: the time and what happened. */
export function createLineLog(file: string, now: () => number) {
  return (text: string) => {
    mkdirSync(dirname(file), { recursive: true })
    appendFileSync(file, `${new Date(now()).toISOString()} ${text}\n`)
  }
}
