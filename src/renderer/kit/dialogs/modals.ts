import { onScopeDispose, shallowReactive, watch } from 'vue'

/** The open modal dialogs and drawers, in the order in which they were opened. */
const modals = shallowReactive(new Set<symbol>())

/**
 * Whether a modal dialog or drawer is open. The root elements of the screens are `inert` then, so
 * that neither Tab nor the mouse reaches them.
 */
export const isModalOpen = () => modals.size > 0

/**
 * Registers a modal dialog or drawer. The returned function tells whether another one is open on
 * top of it, so that it has to be `inert`, too. The types of Element Plus lack that attribute, so
 * use `v-bind="{ inert: isCovered() }"`.
 */
export function useModal(isOpen: () => boolean) {
  const id = Symbol('modal')
  const close = () => void modals.delete(id)
  // `sync`: the screens are usable again before the closing dialog returns the focus to them.
  watch(isOpen, (open) => (open ? void modals.add(id) : close()), {
    immediate: true,
    flush: 'sync',
  })
  onScopeDispose(close)
  return () => modals.has(id) && [...modals].at(-1) !== id
}
