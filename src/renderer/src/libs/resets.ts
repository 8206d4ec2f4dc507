/**
 * What the page keeps for one person is emptied before the next one, or the next view, takes over.
 * Each store registers how; they run in the order of this list.
 */
const STORES = [
  'data_revision',
  'page_store',
  'visibility',
  'order_upload',
  'dashboard',
  'dashboard_load',
  'inbox',
  'task_focus',
  'menus',
  'supervision',
  'login_probe',
  'home',
  'questions',
  'toasts',
] as const
export type StoreName = (typeof STORES)[number]

const resets = new Map<StoreName, () => void>()

export const registerReset = (store: StoreName, reset: () => void) => void resets.set(store, reset)

export function resetStores() {
  for (const store of STORES) resets.get(store)?.()
}
