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
  | { readonly mouse: 'mouseUp' }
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

/** Newer than the types of the language that the project is written in. */
type Base64Bytes = Uint8Array & { toBase64: () => string }
type Base64Reader = typeof Uint8Array & { fromBase64: (text: string) => Uint8Array }

/** Host and page have different means; both must be quick, for files cross here too. */
const base64Of = (bytes: Uint8Array) =>
  'Buffer' in globalThis
    ? Buffer.from(bytes.buffer, bytes.byteOffset, bytes.length).toString('base64')
    : (bytes as Base64Bytes).toBase64()
const bytesOf = (text: string) =>
  'Buffer' in globalThis
    ? new Uint8Array(Buffer.from(text, 'base64'))
    : (Uint8Array as Base64Reader).fromBase64(text)

function packed(_key: string, value: unknown): unknown {
  if (value === undefined || (typeof value === 'number' && !Number.isFinite(value)))
    return { [MARK]: String(value) }
  if (typeof value !== 'object' || value === null || Array.isArray(value)) return value
  if (value instanceof Uint8Array) return { [MARK]: 'bytes', bytes: base64Of(value) }
  if (Object.getPrototypeOf(value) === Object.prototype) return value
  throw new Error(`The stand-in carries no ${value.constructor.name}`)
}

function unpacked(_key: string, value: unknown): unknown {
  if (typeof value !== 'object' || value === null || !(MARK in value)) return value
  if ('bytes' in value) return bytesOf(String(value.bytes))
  return RARE.get(String(value[MARK]))
}

/** What crosses is text: plain values, and bytes. */
export const pack = (words: FromPage | FromHost) => JSON.stringify(words, packed)

export const unpack = (text: string): unknown =>
  text.includes(MARK) ? JSON.parse(text, unpacked) : JSON.parse(text)
