import type { Bridge } from '../shared/channels'

declare global {
  /** The bridge to the main process. Pages have no other way to reach it. */
  const mv: Bridge
  interface Window {
    readonly mv: Bridge
    /**
     * The browser's protection against HTML injection: only policies listed in the page's content
     * security policy may create HTML.
     */
    readonly trustedTypes?: {
      createPolicy(name: string, rules: { createHTML: (text: string) => string }): unknown
    }
  }
}

/** Attributes that Vue passes on to the root element of any component. */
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
