import type { ContextMenuParams } from 'electron'

/** The messages between host and page in the stand-in, and functions to serialise them. */

/**
 * The page's function that sends a message to the host. The bridge removes it before the page's own
 * scripts run.
 */
export const SEND_TO_HOST = '__tellDesktopShell'
/** The page's function that receives the host's messages. */
export const RECEIVE_FROM_HOST = '__hearDesktopShell'

/** The channel on which the host announces that it is about to load another document. */
export const RELEASE = 'desktop-shell:release'

/**
 * An event in a page: a new document has started, the address changed within the document, or the
 * page wants to load another document or to open a window.
 */
export type PageEvent = 'started' | 'moved' | 'leaves' | 'opens'

/** The target of a right click: whether it is a text field, and the selected text, if any. */
export type TextUnderMouse = Pick<ContextMenuParams, 'isEditable' | 'selectionText'> & {
  readonly editFlags: Partial<ContextMenuParams['editFlags']>
}

export type Outcome = { readonly value: unknown } | { readonly error: string }

export type FromPage =
  | { readonly event: PageEvent; readonly url: string }
  | { readonly menuFor: TextUnderMouse }
  | { readonly mouse: 'mouseUp' }
  | {
      readonly id: number
      /** The address of the document that sent the request. */
      readonly url: string
      readonly channel: string
      readonly args: readonly unknown[]
    }

export type FromHost =
  | { readonly channel: string; readonly args: readonly unknown[] }
  | { readonly id: number; readonly outcome: Outcome }

const MARK = '$desktop-shell'
const RARE = new Map<string, unknown>(
  [undefined, NaN, Infinity, -Infinity].map((value) => [String(value), value]),
)

/** `toBase64` is newer than the project's TypeScript library. */
type Base64Bytes = Uint8Array & { toBase64: () => string }
/** `fromBase64` is newer than the project's TypeScript library. */
type Base64Reader = typeof Uint8Array & { fromBase64: (text: string) => Uint8Array }

/** Encodes with the built-in function of Node or the browser, which is fast enough for files. */
const base64Of = (bytes: Uint8Array) =>
  'Buffer' in globalThis
    ? Buffer.from(bytes.buffer, bytes.byteOffset, bytes.length).toString('base64')
    : (bytes as Base64Bytes).toBase64()
/** Decodes with the built-in function of Node or the browser. */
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
  throw new Error(`The stand-in can't send a ${value.constructor.name}`)
}

function unpacked(_key: string, value: unknown): unknown {
  if (typeof value !== 'object' || value === null || !(MARK in value)) return value
  if ('bytes' in value) return bytesOf(String(value.bytes))
  return RARE.get(String(value[MARK]))
}

/** Messages are sent as JSON, extended by bytes, `undefined`, NaN and infinity. */
export const pack = (message: FromPage | FromHost) => JSON.stringify(message, packed)

export const unpack = (text: string): unknown =>
  text.includes(MARK) ? JSON.parse(text, unpacked) : JSON.parse(text)
