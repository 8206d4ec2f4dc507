import { onMounted, onUnmounted } from 'vue'

/**
 * One tooltip for the whole page. `data-tip="…"` on an element shows that text. `data-tip-cut`
 * shows the element's own text, but only while it is cut off.
 */

const HOVER_DELAY_MS = 280
const GAP = 6
const TARGETS = '[data-tip], [data-tip-cut]'

let users = 0
let box: HTMLElement | null = null
let target: HTMLElement | null = null
let timer: ReturnType<typeof setTimeout> | undefined
/** Set by Escape. When it closes a dialog, the button that gets the focus shows no tooltip. */
let isAfterEscape = false
/**
 * The position of the last click. When a dialog opens or closes there, the browser reports new
 * elements under the resting pointer; these don't show their tooltips.
 */
let clickedAt = ''

const isCut = (el: HTMLElement) =>
  el.scrollWidth > el.clientWidth + 1 || el.scrollHeight > el.clientHeight + 1

const tipOf = (el: HTMLElement) => el.dataset.tip ?? (isCut(el) ? el.textContent.trim() : '')

/** The closest element around the event with a tooltip text. */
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
  // A popover is in the browser's top layer, and so above dialogs.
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
  if (el === target) return
  hide()
  if (el) timer = setTimeout(() => show(el), HOVER_DELAY_MS)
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
