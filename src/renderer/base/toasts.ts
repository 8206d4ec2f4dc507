import { readonly, shallowRef } from 'vue'
import { registerReset } from './resets'
import { isLoginExpired } from './same_person'

export type ToastKind = 'info' | 'success' | 'warning' | 'error'

export interface Toast {
  readonly id: number
  readonly kind: ToastKind
  readonly text: string
  /** How long the toast is shown, in milliseconds; null until the person closes it. */
  readonly ttl: number | null
  /** How often this text was shown since the toast appeared. */
  readonly hits: number
}

const TTL_MS = Object.freeze({ success: 3000, info: 3000, warning: 5000, error: null })
const MOST_SHOWN = 3

/** `isUnseen` returns true while the login page covers the toasts. */
export function createToasts(isUnseen = () => false) {
  const toasts = shallowRef<readonly Toast[]>([])
  const timers = new Map<number, ReturnType<typeof setTimeout>>()
  let shown = 0

  function stopTimer(id: number) {
    clearTimeout(timers.get(id))
    timers.delete(id)
  }

  function closeToast(id: number) {
    stopTimer(id)
    const rest = toasts.value.filter((toast) => toast.id !== id)
    if (rest.length < toasts.value.length) toasts.value = rest
  }

  /**
   * Called when a toast's time is over. A warning that the login page covers stays until the person
   * closes it; any other toast is closed.
   */
  function end({ id, kind }: Toast) {
    if (kind !== 'warning' || !isUnseen()) closeToast(id)
    else toasts.value = toasts.value.map((each) => (each.id === id ? { ...each, ttl: null } : each))
  }

  function show(message: unknown, kind: ToastKind = 'info') {
    const text = String(message)
    shown += 1
    const existing = toasts.value.find((toast) => toast.kind === kind && toast.text === text)
    const next: Toast = existing
      ? { ...existing, hits: existing.hits + 1 }
      : { id: shown, kind, text, ttl: TTL_MS[kind], hits: 1 }
    const all = existing
      ? toasts.value.map((toast) => (toast === existing ? next : toast))
      : [...toasts.value, next]

    all.slice(0, -MOST_SHOWN).forEach((toast) => stopTimer(toast.id))
    toasts.value = all.slice(-MOST_SHOWN)

    stopTimer(next.id)
    if (next.ttl !== null)
      timers.set(
        next.id,
        setTimeout(() => end(next), next.ttl),
      )
  }

  const toast = Object.assign((text: unknown, kind?: ToastKind) => show(text, kind), {
    info: (text: unknown) => show(text, 'info'),
    success: (text: unknown) => show(text, 'success'),
    warning: (text: unknown) => show(text, 'warning'),
    error: (text: unknown) => show(text, 'error'),
    /**
     * Closes the toast of an error that no longer applies. A toast that was shown more than once
     * stays, as it may also be about another form.
     */
    closeError(text: string) {
      const outdated = toasts.value.find((each) => each.kind === 'error' && each.text === text)
      if (outdated?.hits === 1) closeToast(outdated.id)
    },
  })

  return Object.freeze({ toasts: readonly(toasts), toast, closeToast })
}

export type ShowToast = ReturnType<typeof createToasts>['toast']

/** The toasts of this page. `td_feedback` displays them. */
export const { toasts, toast, closeToast } = createToasts(isLoginExpired)

/** Toasts without a time limit would otherwise be shown to the next person. */
registerReset(() => {
  for (const { id, ttl } of toasts.value) if (ttl === null) closeToast(id)
})
