/** The path of the browser that stands in for Electron's windows; null if none is found. */
export function findBrowser(): string | null
export function setUp(windows: 'browser' | 'shell' | 'none'): void
