/** Checks an order file that a page has encrypted, and builds the multipart request for it. */
import { isObj, str, wholeNumber } from '../../core/tools/readers'
import {
  FORMAT_VERSION,
  HEAD_LENGTH,
  hexOf,
  isLine,
  isShopHint,
  KEY_ID_AT,
  KEY_ID_LENGTH,
  KEY_MISMATCH,
  MAGIC,
  orderNameFault,
  SEAL_LENGTH,
  WRAPPED_KEY_LENGTH,
} from '../../shared/order_upload'
import type { OrderSendInput } from '../../shared/order_upload'

const BAD_INPUT = '上传内容格式不对，请重新选择文件'
/**
 * Lower-case digits only; a hash in upper case is refused.
 */
const SHA256 = /^[0-9a-f]{64}$/
const DAY_LENGTH = 10

/** Checks the header of an encrypted file. Returns the problem, or null. */
function headerProblem(encrypted: Uint8Array, keyIds: readonly string[]): string | null {
  if (encrypted.length < HEAD_LENGTH || MAGIC.some((byte, at) => encrypted[at] !== byte))
    return '不是本系统加密的文件，请重新上传'
  // The version is the single byte right after the magic bytes.
  if (encrypted[MAGIC.length] !== FORMAT_VERSION) return '加密格式版本不对，请重新上传'
  const keyId = hexOf(encrypted.subarray(KEY_ID_AT, KEY_ID_AT + KEY_ID_LENGTH))
  if (!keyIds.includes(keyId)) return KEY_MISMATCH
  // The header ends with the length of the wrapped key, high byte first: bytes 1 and 0 mean 256.
  const [high = 0, low = 0] = encrypted.subarray(HEAD_LENGTH - 2)
  return high * 256 + low === WRAPPED_KEY_LENGTH ? null : '加密文件头损坏，请重新上传'
}

const isHint = (value: unknown, fits: (text: string) => boolean) =>
  typeof value === 'string' && fits(value)
const isDayHint = (text: string) => isLine(text, DAY_LENGTH)

/** Validates the file that a page has sent. Returns it, or the reason why it is refused. */
export function readSendInput(raw: unknown, keyIds: readonly string[]): OrderSendInput | string {
  if (!isObj(raw)) return BAD_INPUT
  const { name, size, sha256, hint_shop, hint_start, hint_end, cipher } = raw
  const isNamed =
    typeof name === 'string' && orderNameFault(name) === null && isLine(name, Infinity)
  if (!isNamed) return '只收 .xlsx 文件'
  // A size that `wholeNumber` can't read counts as 0 and is refused, like an empty file.
  const isValid =
    (wholeNumber(size) ?? 0) > 0 &&
    SHA256.test(str(sha256) ?? '') &&
    isHint(hint_shop, isShopHint) &&
    isHint(hint_start, isDayHint) &&
    isHint(hint_end, isDayHint) &&
    cipher instanceof Uint8Array
  if (!isValid) return BAD_INPUT
  // `size` is the length before encryption, which adds exactly `SEAL_LENGTH` bytes.
  if (cipher.length !== (size as number) + SEAL_LENGTH) return '加密后大小对不上，请重新上传'
  // Copies just the seven checked fields, so extras from the page are dropped. The cast relies on
  // the checks above.
  return (
    headerProblem(cipher, keyIds) ??
    ({ name, size, sha256, hint_shop, hint_start, hint_end, cipher } as unknown as OrderSendInput)
  )
}

/** Returns the multipart body and its content type. */
export function orderForm(input: OrderSendInput, boundary: string) {
  // Values are written unescaped, and the boundary must not occur in any of them or in the file.
  const { name, size, sha256, hint_shop, hint_start, hint_end, cipher } = input
  const hints = { hint_shop, hint_start, hint_end }
  // One filled hint sends all three, empty ones included; without any, the fields are left out.
  const hasHints = Object.values(hints).some((hint) => hint !== '')
  const fields = { name, size, sha256, ...(hasHints && hints) }
  const lines = Object.entries(fields).flatMap(([field, value]) => [
    `--${boundary}`,
    `Content-Disposition: form-data; name="${field}"`,
    '',
    String(value),
  ])
  // The two empty strings at the end produce the line break after the last header and the blank
  // line before the file's bytes.
  const head = [
    ...lines,
    `--${boundary}`,
    'Content-Disposition: form-data; name="file"; filename="upload.enc"',
    'Content-Type: application/octet-stream',
    '',
    '',
  ]
  // The file is joined as bytes, since a conversion to text would corrupt it. The line break
  // before the closing boundary belongs to the delimiter, not to the file.
  const parts = [Buffer.from(head.join('\r\n')), cipher, Buffer.from(`\r\n--${boundary}--\r\n`)]
  return {
    contentType: `multipart/form-data; boundary=${boundary}`,
    body: Buffer.concat(parts) as Uint8Array<ArrayBuffer>,
  }
}
