const UPDATE_DELAY_MS = 30_000
const UPDATE_RECHECK_MS = 6 * 3_600_000
/** Minimum time between checks after refusals: an old client can be refused many times a minute. */
const UPGRADE_CHECK_GAP_MS = 10 * 60_000

export interface UpdateWatchDeps {
  readonly check: (periodic: boolean) => Promise<unknown>
  readonly now: () => number
  readonly warn: (text: string) => void
}

/** Checks for updates after startup, every six hours, and when the client is refused as too old. */
export function createUpdateWatch({ check, now, warn }: UpdateWatchDeps) {
  let lastUpgradeCheck = -Infinity

  const run = (periodic: boolean) =>
    void check(periodic).catch((error: unknown) => warn(`检查更新时出错：${String(error)}`))

  return Object.freeze({
    start() {
      setTimeout(run, UPDATE_DELAY_MS, false)
      setInterval(run, UPDATE_RECHECK_MS, true)
    },
    upgradeRequired() {
      if (now() - lastUpgradeCheck < UPGRADE_CHECK_GAP_MS) return
      lastUpgradeCheck = now()
      run(false)
    },
  })
}
