/** Access to `localStorage` that never throws. */

export function readStorage(key: string): string | null {
  try {
    return localStorage.getItem(key)
  } catch {
    return null
  }
}

/** Returns whether the text was stored. */
export function writeStorage(key: string, text: string): boolean {
  try {
    localStorage.setItem(key, text)
    return true
  } catch {
    return false
  }
}

/** Reads a value that is stored as JSON; null if it is missing or malformed. */
export function readStorageJson(key: string): unknown {
  try {
    return JSON.parse(readStorage(key) ?? '')
  } catch {
    return null
  }
}
