/**
 * Order files for upload: which files are accepted, and the format in which they are encrypted.
 *
 * An encrypted file has a header: "LHO1", the format version (1 byte), the id of the service's
 * public key (8), and the length of the wrapped (encrypted) file key (2, big-endian). It is
 * followed by the wrapped key, the IV, the encrypted content and an authentication tag, which also
 * covers everything before the content.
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
/** The number of bytes that encryption adds to a file. */
export const SEAL_LENGTH = PREFIX_LENGTH + TAG_LENGTH

export const KEY_MISMATCH = '上传证书与客户端不一致，请联系管理员'

export const hexOf = (bytes: Iterable<number>): string =>
  Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')

/** One encrypted file, with the form fields that are sent along. */
export interface OrderSendInput {
  readonly name: string
  /** The size of the unencrypted file. */
  readonly size: number
  /** The checksum of the unencrypted file. */
  readonly sha256: string
  /** The shop found in the workbook; empty if unclear. */
  readonly hint_shop: string
  /** The first day found in the workbook; empty if unclear. */
  readonly hint_start: string
  /** The last day found in the workbook; empty if unclear. */
  readonly hint_end: string
  readonly cipher: Uint8Array<ArrayBuffer>
}

const NAME_MAX = 300
const SHOP_MAX = 40
const CONTROL = /[\u0000-\u001f\u007f]/

/** Whether the text has at most `max` characters and no control characters, such as line breaks. */
export const isLine = (text: string, max: number) => [...text].length <= max && !CONTROL.test(text)

export const isShopHint = (code: string) => isLine(code, SHOP_MAX)

/**
 * Why a file is refused by its name: a temporary file of an open workbook, another type than .xlsx,
 * or a name that is too long.
 */
export function orderNameFault(name: string): 'temporary' | 'kind' | 'length' | null {
  if (name.startsWith('~$')) return 'temporary'
  if (!/\.xlsx$/i.test(name)) return 'kind'
  return [...name].length > NAME_MAX ? 'length' : null
}
