import type { Bridge } from '../../shared/channels'

declare global {
  /** The page's one door to the main process. */
  const mv: Bridge
  interface Window {
    readonly mv: Bridge
  }
}
