import { onMounted, onUnmounted } from 'vue'

/**
 * One tooltip for the whole page, shown on hover and on keyboard focus. `data-tip="…"` on an
 * element sets the tooltip's text. `data-tip-cut` shows the element's own text, but only while that
 * text is cut off.
 */

const HOVER_DELAY_MS = 280
const GAP = 6
const TARGETS = '[data-tip], [data-tip-cut]'

let users = 0
let box: HTMLElement | null = null
let target: HTMLElement | null = null
let timer: ReturnType<typeof setTimeout> | undefined
/**
 * Whether the last key was Escape. If it closed a dialog, the button that is focused again shows no
 * tooltip.
 */
let isAfterEscape = false
/**
 * The pointer's position at the last click. If the click opens or closes a dialog, the browser
 * sends `pointerover` for the element that is now under the resting pointer: its tooltip isn't
 * shown.
 */
let clickedAt = ''

const isCut = (el: HTMLElement) =>
  el.scrollWidth > el.clientWidth + 1 || el.scrollHeight > el.clientHeight + 1

const tipOf = (el: HTMLElement) => el.dataset.tip ?? (isCut(el) ? el.textContent.trim() : '')

/** The closest element with a tooltip text, starting at the event's target. */
function targetOf({ target: origin }: Event): HTMLElement | null {
  let el = origin instanceof Element ? origin.closest<HTMLElement>(TARGETS) : null
  while (el && tipOf(el) === '') el = el.parentElement?.closest<HTMLElement>(TARGETS) ?? null
  return el
}

function makeBox() {
  const made = document.createElement('div')
  made.className = 'td-tip'
  made.id = 'td-tip'
  made.role = 'tooltip'
  // Popovers are in the browser's top layer, above all dialogs.
  made.popover = 'manual'
  document.body.append(made)
  return made
}

function place(tip: HTMLElement, el: HTMLElement) {
  const targetRect = el.getBoundingClientRect()
  const tipRect = tip.getBoundingClientRect()
  const above = targetRect.top - tipRect.height - GAP
  const left = targetRect.left + (targetRect.width - tipRect.width) / 2
  tip.style.top = `${above >= GAP ? above : targetRect.bottom + GAP}px`
  tip.style.left = `${Math.max(GAP, Math.min(left, innerWidth - tipRect.width - GAP))}px`
}

function show(el: HTMLElement) {
  const text = tipOf(el)
  if (text === '' || !el.isConnected) return
  box ??= makeBox()
  box.textContent = text
  target = el
  el.setAttribute('aria-describedby', box.id)
  box.showPopover()
  place(box, el)
}

function hide() {
  clearTimeout(timer)
  target?.removeAttribute('aria-describedby')
  target = null
  if (box?.matches(':popover-open')) box.hidePopover()
}

const positionOf = ({ clientX, clientY }: PointerEvent) => `${String(clientX)} ${String(clientY)}`

function onOver(event: PointerEvent) {
  if (positionOf(event) === clickedAt) return
  clickedAt = ''
  const el = targetOf(event)
  // The pointer may have left an element before its tooltip was shown.
  clearTimeout(timer)
  if (el === target) return
  hide()
  if (el) timer = setTimeout(() => show(el), HOVER_DELAY_MS)
}

/** Hides the tooltip when the pointer leaves the window. */
function onOut({ relatedTarget }: PointerEvent) {
  if (relatedTarget === null) hide()
}

function onPress(event: PointerEvent) {
  clickedAt = positionOf(event)
  hide()
}

function onFocus(event: Event) {
  const el = isAfterEscape ? null : targetOf(event)
  if (el?.matches(':focus-visible, :has(:focus-visible)')) show(el)
}

function onKey(event: KeyboardEvent) {
  isAfterEscape = event.key === 'Escape'
  if (isAfterEscape) hide()
}

const LISTENERS = [
  ['pointerover', onOver],
  ['pointerout', onOut],
  ['focusin', onFocus],
  ['focusout', hide],
  ['pointerdown', onPress],
  ['scroll', hide],
  ['keydown', onKey],
] as const

/** Enables tooltips on the whole page while the calling component is mounted. */
export function useTooltips() {
  onMounted(() => {
    users += 1
    if (users > 1) return
    for (const [name, listener] of LISTENERS) {
      document.addEventListener(name, listener as EventListener, { capture: true, passive: true })
    }
  })
  onUnmounted(() => {
    users -= 1
    if (users > 0) return
    hide()
    for (const [name, listener] of LISTENERS) {
      document.removeEventListener(name, listener as EventListener, { capture: true })
    }
    box?.remove()
    box = null
  })
}
