import { errText } from '../base/error_text'

/** Programs that start at login to Windows: the values of the current user's Run registry key. */
export interface RunValues {
  /** Null if the registry can't be read. */
  readonly has: (name: string) => boolean | null
  readonly remove: (name: string) => void
}

/** The name that Electron gives an application's login item by default. */
export const loginItemName = (product: string): string => `electron.app.${product}`

/** Removes the named values if they exist. `what` describes them in error messages. */
export function removeRunValues(runValues: RunValues, names: readonly string[], what: string) {
  const removed: string[] = []
  const errors: string[] = []
  for (const name of names) {
    const present = runValues.has(name)
    if (present === null) errors.push(`查不了${what} ${name}`)
    if (!present) continue
    try {
      runValues.remove(name)
      removed.push(name)
    } catch (error) {
      errors.push(`删除${what} ${name} 失败：${errText(error)}`)
    }
  }
  return { removed, errors }
}
