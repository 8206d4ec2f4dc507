import type { Bridge } from '../shared/channels'

declare global {
  /** The page's one door to the main process. */
  const mv: Bridge
  interface Window {
    readonly mv: Bridge
    /** Refuses texts as markup, but through a policy that the page's own allows. */
    readonly trustedTypes?: {
      createPolicy(name: string, rules: { createHTML: (text: string) => string }): unknown
    }
  }
}

/** Attributes that every component hands on to its root element. */
declare module 'vue' {
  interface AllowedComponentProps {
    [name: `data-${string}`]: unknown
    [name: `aria-${string}`]: unknown
    id?: string
    role?: string
    title?: string
    tabindex?: number | string
  }
  interface HTMLAttributes {
    [name: `data-${string}`]: unknown
    [name: `aria-${string}`]: unknown
  }
}

declare module 'vue' {
  interface HTMLAttributes {
    popover?: 'auto' | 'manual' | '' | boolean
  }
  interface ButtonHTMLAttributes {
    popovertarget?: string
  }
}
