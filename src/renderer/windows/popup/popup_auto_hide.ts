import type { Timers } from '../../../core/tools/timers'

const AUTOHIDE_MS = 20_000

/** Hides a popup that nobody looks at. Whatever happens to it starts the count afresh. */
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
    /** There is something to show; an urgent reminder stays until somebody deals with it. */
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
