import type { Timers } from '../../../core/tools/timers'

const AUTOHIDE_MS = 20_000

/**
 * Hides the popup after a timeout. It doesn't run during `hover(true)` or `hold(true)`, and each
 * call restarts it.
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
    /** Call it for new content. An urgent reminder stays until the person handles it. */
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
