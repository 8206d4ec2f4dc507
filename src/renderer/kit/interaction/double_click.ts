import { onScopeDispose } from 'vue'

const CONTROLS = 'button, a, label, summary, .el-switch, [role="button"], [role="option"]'
/** Toasts are exempt: people close several in a row. */
const TOASTS = '.td-feedback'
const EVENTS = ['mousedown', 'mouseup', 'click', 'dblclick'] as const

/** The control that was clicked, with its label, or else the clicked element. */
function targetOf({ target }: MouseEvent) {
  const control = target instanceof Element ? target.closest(CONTROLS) : null
  return { element: control ?? target, label: control?.textContent }
}

/**
 * Ignores the second click of a double click unless it hits the same control with the same label.
 * The first click may have replaced the control, moved it or opened a dialog over it.
 */
export function guardDoubleClick() {
  let first: ReturnType<typeof targetOf> | null = null
  let isIgnored = false

  function onMouse(event: MouseEvent) {
    if (event.type === 'mousedown') {
      const { element, label } = targetOf(event)
      if (event.detail < 2) first = { element, label }
      const isToast = element instanceof Element && element.closest(TOASTS) !== null
      isIgnored = !isToast && (element !== first?.element || label !== first?.label)
    }
    // Clicks by keyboard or script have a detail of 0.
    if (!isIgnored || event.detail < 2) return
    event.preventDefault()
    event.stopImmediatePropagation()
  }

  for (const name of EVENTS) addEventListener(name, onMouse, true)
  onScopeDispose(() => EVENTS.forEach((name) => removeEventListener(name, onMouse, true)))
}
