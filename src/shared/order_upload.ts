/**
 * Order files on their way to the service: which ones are taken, and how they are sealed.
 *
 * A sealed file begins with a head: "LHO1", the format's version (1 byte), the id of the key that it
 * was sealed for (8), the length of the wrapped file key (2, big-endian). Then come the wrapped file
 * key and the IV, then the file itself with its tag at the end. All before the file is bound to it by
 * the tag.
 */
export const MAGIC: readonly number[] = [0x4c, 0x48, 0x4f, 0x31]
export const FORMAT_VERSION = 1
export const KEY_ID_LENGTH = 8
export const WRAPPED_KEY_LENGTH = 384
export const IV_LENGTH = 12
export const TAG_LENGTH = 16

export const KEY_ID_AT = MAGIC.length + 1
export const HEAD_LENGTH = KEY_ID_AT + KEY_ID_LENGTH + 2
export const PREFIX_LENGTH = HEAD_LENGTH + WRAPPED_KEY_LENGTH + IV_LENGTH
/** How much longer a file is once it is sealed. */
export const SEAL_LENGTH = PREFIX_LENGTH + TAG_LENGTH

export const KEY_MISMATCH = '上传证书与客户端不一致，请联系管理员'

export const hexOf = (bytes: Iterable<number>): string =>
  Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')

/** One sealed file, with what the service is told about it. */
export interface OrderSendInput {
  readonly name: string
  /** Of the file before it was sealed, as is the digest. */
  readonly size: number
  readonly sha256: string
  /** What the workbook seems to hold; empty where that isn't clear. */
  readonly hint_shop: string
  readonly hint_start: string
  readonly hint_end: string
  readonly cipher: Uint8Array<ArrayBuffer>
}

const NAME_MAX = 300
const SHOP_MAX = 40
const CONTROL = /[\u0000-\u001f\u007f]/

/** A text of one line that has at most so many signs. */
export const isLine = (text: string, max: number) => [...text].length <= max && !CONTROL.test(text)

export const isShopHint = (code: string) => isLine(code, SHOP_MAX)

/** Why a file can't be an order file, by its name alone. */
export function orderNameFault(name: string): 'temporary' | 'kind' | 'length' | null {
  if (name.startsWith('~$')) return 'temporary'
  if (!/\.xlsx$/i.test(name)) return 'kind'
  return [...name].length > NAME_MAX ? 'length' : null
}
