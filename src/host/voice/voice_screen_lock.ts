import { createEmitter } from '../base/emitter'

export interface LockEvents {
  readonly onLock: (listener: () => void) => void
  readonly onUnlock: (listener: () => void) => void
}

/**
 * Tracks whether the screen is locked: a locked screen hides the bodies of messages, so they must
 * not be read aloud either.
 */
export function createScreenLock(events: LockEvents) {
  const changed = createEmitter<boolean>()
  let locked = false

  function change(next: boolean) {
    if (next === locked) return
    locked = next
    changed.emit(next)
  }
  events.onLock(() => change(true))
  events.onUnlock(() => change(false))

  return Object.freeze({ locked: () => locked, onChange: changed.on })
}
