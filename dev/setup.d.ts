/** The browser that the windows are made of, or null where none is installed. */
export function findBrowser(): string | null
export function setUp(windows: 'browser' | 'shell' | 'none'): void
