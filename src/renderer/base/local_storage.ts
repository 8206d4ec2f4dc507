/** Small things that pages remember on this computer. */

export function readStorage(key: string): string | null {
  try {
    return localStorage.getItem(key)
  } catch {
    return null
  }
}

/** Answers whether the storage took it; else it is forgotten with the page. */
export function writeStorage(key: string, text: string): boolean {
  try {
    localStorage.setItem(key, text)
    return true
  } catch {
    return false
  }
}

/** The same for what was kept as JSON; null when it can't be read. */
export function readStorageJson(key: string): unknown {
  try {
    return JSON.parse(readStorage(key) ?? '')
  } catch {
    return null
  }
}
