import { onScopeDispose } from 'vue'
import { guardKeyRepeat } from './key_repeat'
import { trackTyping } from './typing_state'

/**
 * Whoever presses twice, or presses what stood there a moment ago, doesn't mean what has come there
 * since. So a control that has come under a resting mouse, or got other words there, takes no press
 * in its first second. A mouse that moves or scrolls isn't resting.
 */
const NEW_MS = 1000
/** A hand trembles. */
const STILL_PX = 4
/** Some rows show buttons only under the mouse, and a wheel brings others, a moment after the hand. */
const BROUGHT_MS = 300
/** Keys that scroll or close bring others, too, and what they close fades out first. */
const BRINGING_KEYS = /^(Escape|Page|Home|End|Arrow)/
const BROUGHT_BY_KEYS_MS = 600

/** The ground beside a dialog closes it. */
const CONTROLS =
  'button, a, summary, label, tr, li, [role="button"], [role="option"], [role="switch"], [role="gridcell"], .el-overlay'
/** Here a press does nothing that isn't meant. Crosses of toasts are pressed one after the other. */
const HARMLESS =
  'input:not([type="checkbox"]), textarea, .el-select, .el-dialog, .el-drawer, .td-feedback *'
/** What these say changes with each reading of their list. */
const ROWS = 'tr, li'

interface Place {
  readonly x: number
  readonly y: number
}

function controlOf(target: unknown): Element | null {
  if (!(target instanceof Element)) return null
  // What is off lets the mouse through to what says why, and is none the newer when it goes on.
  const seen = (target.matches('.disabled-reason') && target.firstElementChild) || target
  const found = seen.closest(`${CONTROLS}, ${HARMLESS}`)
  return found?.matches(HARMLESS) ? null : found
}
const controlAt = ({ x, y }: Place) => controlOf(document.elementFromPoint(x, y))
/** A count that goes on makes no other control. */
const wordsOf = (control: Element | null) =>
  control === null || control.matches(ROWS) ? '' : control.textContent.replace(/[\d,]+/g, '')
const isNear = (one: Place, other: Place) =>
  Math.hypot(one.x - other.x, one.y - other.y) <= STILL_PX

/**
 * For the root of a window, before anything else in it listens. One that `popsUp` comes under the
 * mouse as a whole, while its owner works elsewhere.
 */
export function guardClicks({ popsUp = false } = {}) {
  guardKeyRepeat()
  trackTyping()
  let restsAt: Place | null = popsUp ? null : { x: -1, y: -1 }
  let last = restsAt
  /** What comes until then has come because the hand moved, unless it takes another's place. */
  let broughtUntil = 0
  /** What comes until then has come because it scrolled, or closed what lay above. */
  let scrollsUntil = 0
  let control: Element | null = null
  let text = ''
  let newUntil = 0
  let isDropped = false
  /** A busy button takes no mouse for a while, and is none the newer when it does again. */
  let pressed: readonly [Element | null, string] = [null, '']

  const watcher = new MutationObserver(() => {
    if (wordsOf(control) !== text) take(control)
  })

  /** Counts from now, not from what the hand did: a busy page comes to that late. */
  function take(found: Element | null) {
    const now = performance.now()
    const isPartOfIt = found !== control && (control?.contains(found) ?? true)
    const isBrought = now < scrollsUntil || (now < broughtUntil && isPartOfIt)
    control = found
    text = wordsOf(found)
    const isKnown = found === pressed[0] && text === pressed[1]
    newUntil = found === null || isKnown || isBrought ? 0 : now + NEW_MS
    watcher.disconnect()
    if (found && !found.matches(ROWS))
      watcher.observe(found, { subtree: true, childList: true, characterData: true })
  }

  function look({ target, x, y }: PointerEvent) {
    const before = last ?? { x, y }
    last = { x, y }
    restsAt ??= last
    const isMoving = !isNear(last, restsAt)
    if (isMoving) {
      restsAt = last
      broughtUntil = performance.now() + BROUGHT_MS
      newUntil = 0
    }
    const found = controlOf(target)
    if (found === control) return
    const hasMoved = x !== before.x || y !== before.y
    const hasCrossedEdge = hasMoved && controlAt(before) === control
    take(found)
    if (isMoving || hasCrossedEdge) newUntil = 0
  }

  function onMouse(event: PointerEvent) {
    if (!event.isTrusted) return
    const isPress = event.type === 'pointerdown'
    if (isPress) isDropped = false
    if (event.pointerType !== 'mouse') return
    look(event)
    if (!isPress) return
    isDropped = event.button === 0 && event.timeStamp < newUntil
    broughtUntil = scrollsUntil = 0
    if (!isDropped) pressed = [control, text]
  }

  const onWheel = () => {
    scrollsUntil = performance.now() + BROUGHT_MS
    newUntil = 0
  }

  const onKey = ({ key }: KeyboardEvent) => {
    if (!BRINGING_KEYS.test(key)) return
    scrollsUntil = performance.now() + BROUGHT_BY_KEYS_MS
    newUntil = 0
  }

  /** A wheel's scrolling goes on for a while. */
  const onScroll = () => {
    const now = performance.now()
    if (now < scrollsUntil) scrollsUntil = Math.max(scrollsUntil, now + BROUGHT_MS)
  }

  /** All that follows from a dropped press; keys and the client's own clicks have no `detail`. */
  function drop(event: MouseEvent) {
    if (!isDropped || !event.isTrusted || (event.type === 'click' && event.detail === 0)) return
    event.preventDefault()
    event.stopImmediatePropagation()
  }

  const listeners = [
    ['pointerover', onMouse],
    ['pointermove', onMouse],
    ['pointerdown', onMouse],
    ['wheel', onWheel],
    ['keydown', onKey],
    ['scroll', onScroll],
    ...['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click', 'dblclick'].map(
      (name) => [name, drop] as const,
    ),
  ] as const
  for (const [name, listener] of listeners)
    addEventListener(name, listener as EventListener, { capture: true })
  onScopeDispose(() => {
    watcher.disconnect()
    for (const [name, listener] of listeners)
      removeEventListener(name, listener as EventListener, { capture: true })
  })
}
