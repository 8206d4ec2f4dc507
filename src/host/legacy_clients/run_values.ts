import { errText } from '../base/error_text'

/** Values under the current user's Run key: what starts with the login to Windows. */
export interface RunValues {
  /** Null when the system doesn't tell. */
  readonly has: (name: string) => boolean | null
  readonly remove: (name: string) => void
}

/** The name that the desktop shell gives an application's login item by itself. */
export const loginItemName = (product: string): string => `electron.app.${product}`

/** Removes those that are there; `what` names their kind where one resists. */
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
