/*
 * Emits events whose default action a listener can prevent, and tells the emitter's owner whether
 * one did.
 */
import type { EventEmitter } from 'node:events'

export interface ShellEvent {
  preventDefault: () => void
  readonly defaultPrevented: boolean
}

/** Emits an event. Returns whether a listener prevented the default action. */
export function isPrevented(
  emitter: EventEmitter,
  name: string,
  details: object = {},
  ...args: unknown[]
) {
  let defaultPrevented = false
  const event = Object.assign(
    Object.create(null, { defaultPrevented: { get: () => defaultPrevented } }),
    details,
    {
      preventDefault: () => {
        defaultPrevented = true
      },
    },
  ) as ShellEvent
  emitter.emit(name, event, ...args)
  // Listeners run synchronously within `emit`, so a `preventDefault` call after an `await` comes
  // too late.
  return defaultPrevented
}
