export interface LockEvents {
  readonly onLock: (hear: () => void) => void
  readonly onUnlock: (hear: () => void) => void
}

/** Whether the screen is locked. What nobody may read there is not read aloud either. */
export function createScreenLock(events: LockEvents) {
  const listeners = new Set<(locked: boolean) => void>()
  let locked = false

  function change(next: boolean) {
    if (next === locked) return
    locked = next
    listeners.forEach((hear) => hear(next))
  }
  events.onLock(() => change(true))
  events.onUnlock(() => change(false))

  return Object.freeze({
    locked: () => locked,
    onChange(hear: (locked: boolean) => void) {
      listeners.add(hear)
      return () => void listeners.delete(hear)
    },
  })
}
