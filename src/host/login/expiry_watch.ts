const EXPIRY_WARN_MS = 15 * 60_000

export interface ExpiryWatchDeps {
  readonly now: () => number
  readonly expiresAt: () => number | null
  readonly warn: (minutes: number) => void
}

/** Warns once per login that it expires soon, when 15 minutes or less are left. */
export function createExpiryWatch({ now, expiresAt, warn }: ExpiryWatchDeps) {
  let warnedFor: number | null = null

  return Object.freeze({
    check() {
      const expiry = expiresAt()
      if (expiry === null || expiry === warnedFor) return
      const left = expiry - now()
      if (left <= 0 || left > EXPIRY_WARN_MS) return
      warnedFor = expiry
      warn(Math.max(1, Math.round(left / 60_000)))
    },
  })
}
