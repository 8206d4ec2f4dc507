/** Small things that pages remember on this computer. A storage that refuses is no failure. */

export function recall(key: string): string | null {
  try {
    return localStorage.getItem(key)
  } catch {
    return null
  }
}

export function remember(key: string, text: string) {
  try {
    localStorage.setItem(key, text)
  } catch {
    // It is forgotten with the page, no more.
  }
}
