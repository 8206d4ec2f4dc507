import type { Timers } from '../../../core/tools/timers'

const AUTOHIDE_MS = 20_000

/**
 * Calls `onHide` after a timeout. `hover(true)` and `hold(true)` stop the timeout. It starts again
 * from the beginning once both are false.
 */
export function createAutoHide(timers: Timers, onHide: () => void) {
  let timer: unknown = null
  let eligible = false
  let hovering = false
  let holding = false

  function arm() {
    timers.clearTimeout(timer)
    timer = null
    if (!eligible || hovering || holding) return
    timer = timers.setTimeout(() => {
      timer = null
      onHide()
    }, AUTOHIDE_MS)
  }

  return Object.freeze({
    /** Restarts the timeout for new content. A popup with an urgent reminder stays open. */
    reset(urgent: boolean) {
      eligible = !urgent
      arm()
    },
    hover(on: boolean) {
      hovering = on
      arm()
    },
    hold(on: boolean) {
      holding = on
      arm()
    },
    stop() {
      eligible = false
      arm()
    },
    counting: () => timer !== null,
  })
}
