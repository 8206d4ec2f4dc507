/** Values under the current user's Run key: what starts with the login to Windows. */
export interface RunValues {
  /** Null when the system doesn't tell. */
  readonly has: (name: string) => boolean | null
  readonly remove: (name: string) => void
}

/** The name that the desktop shell gives an application's login item by itself. */
export const loginItemName = (product: string): string => `electron.app.${product}`
