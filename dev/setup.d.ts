/** The browser for the stand-in's windows, or null if none is installed. */
export function findBrowser(): string | null
export function setUp(windows: 'browser' | 'shell' | 'none'): void
