import type { ContextMenuParams } from 'electron'

/** What host and page of the stand-in say to each other, and how they find each other in a page. */

/** The page's function that tells the host; the bridge takes it away before the page's scripts run. */
export const TELL = '__tellDesktopShell'
/** Where the host's words arrive in the page. */
export const HEAR = '__hearDesktopShell'

/** The host's message before it takes the page elsewhere. */
export const RELEASE = 'desktop-shell:release'

/** What a page tells: a new document, a move within it, the wish to leave it or to open another. */
export type Note = 'started' | 'moved' | 'leaves' | 'opens'

/** What somebody right-clicked, as far as it matters for a text. */
export type TextUnderMouse = Pick<ContextMenuParams, 'isEditable' | 'selectionText'> & {
  readonly editFlags: Partial<ContextMenuParams['editFlags']>
}

export type Answer = { readonly value: unknown } | { readonly error: string }

export type FromPage =
  | { readonly note: Note; readonly url: string }
  | { readonly menuFor: TextUnderMouse }
  | {
      readonly id: number
      /** The address of the asking document. */
      readonly url: string
      readonly channel: string
      readonly args: readonly unknown[]
    }

export type FromHost =
  | { readonly channel: string; readonly args: readonly unknown[] }
  | { readonly id: number; readonly answer: Answer }

const MARK = '$desktop-shell'
const RARE = new Map<string, unknown>(
  [undefined, NaN, Infinity, -Infinity].map((value) => [String(value), value]),
)

const textOf = (bytes: Uint8Array) =>
  Array.from({ length: Math.ceil(bytes.length / 8192) }, (_, part) =>
    String.fromCharCode(...bytes.subarray(part * 8192, (part + 1) * 8192)),
  ).join('')

function packed(_key: string, value: unknown): unknown {
  if (value === undefined || (typeof value === 'number' && !Number.isFinite(value)))
    return { [MARK]: String(value) }
  if (typeof value !== 'object' || value === null || Array.isArray(value)) return value
  if (value instanceof Uint8Array) return { [MARK]: 'bytes', bytes: btoa(textOf(value)) }
  if (Object.getPrototypeOf(value) === Object.prototype) return value
  throw new Error(`The stand-in carries no ${value.constructor.name}`)
}

function unpacked(_key: string, value: unknown): unknown {
  if (typeof value !== 'object' || value === null || !(MARK in value)) return value
  if ('bytes' in value) return Uint8Array.from(atob(String(value.bytes)), (at) => at.charCodeAt(0))
  return RARE.get(String(value[MARK]))
}

/** What crosses is text: plain values, and bytes. */
export const pack = (words: FromPage | FromHost) => JSON.stringify(words, packed)

export const unpack = (text: string): unknown =>
  text.includes(MARK) ? JSON.parse(text, unpacked) : JSON.parse(text)
