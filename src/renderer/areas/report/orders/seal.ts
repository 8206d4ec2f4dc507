/** Encrypts order files so that only the service can read them. */
import {
  FORMAT_VERSION,
  HEAD_LENGTH,
  hexOf,
  IV_LENGTH,
  KEY_ID_AT,
  KEY_ID_LENGTH,
  MAGIC,
  PREFIX_LENGTH,
  SEAL_LENGTH,
  TAG_LENGTH,
  WRAPPED_KEY_LENGTH,
} from '../../../../shared/order_upload'

type Bytes = Uint8Array<ArrayBuffer>

/** The service's public key. */
export interface SealKey {
  readonly id: Bytes
  readonly key: CryptoKey
}

const digestOf = async (bytes: Bytes) =>
  new Uint8Array(await crypto.subtle.digest('SHA-256', bytes))

export const sha256Hex = async (bytes: Bytes) => hexOf(await digestOf(bytes))

/** Imports a public key from the configuration. */
export async function readKey(base64: string): Promise<SealKey> {
  // `atob` returns a string with one character per byte, so the character codes are the bytes of
  // the key.
  const der = Uint8Array.from(atob(base64), (sign) => sign.charCodeAt(0))
  const rsa = { name: 'RSA-OAEP', hash: 'SHA-256' }
  return {
    id: (await digestOf(der)).slice(0, KEY_ID_LENGTH),
    key: await crypto.subtle.importKey('spki', der, rsa, false, ['encrypt']),
  }
}

/** Encrypts a file into the format that `shared/order_upload.ts` describes. */
export async function seal(file: Bytes, { id, key }: SealKey): Promise<Bytes> {
  const aes = { name: 'AES-GCM', length: 256 }
  // The key is new for each file and must be extractable, since its raw bytes are exported next to
  // be wrapped.
  const fileKey = await crypto.subtle.generateKey(aes, true, ['encrypt'])
  const raw = await crypto.subtle.exportKey('raw', fileKey)
  const wrapped = new Uint8Array(await crypto.subtle.encrypt({ name: 'RSA-OAEP' }, key, raw))
  // RSA output is as long as the modulus: a 2048-bit key gives 256 bytes instead of 384, which
  // would not fit the fixed positions below.
  if (wrapped.length !== WRAPPED_KEY_LENGTH) throw new Error('上传证书长度不对')
  const iv = crypto.getRandomValues(new Uint8Array(IV_LENGTH))

  const sealed = new Uint8Array(file.length + SEAL_LENGTH)
  sealed.set([...MAGIC, FORMAT_VERSION])
  sealed.set(id, KEY_ID_AT)
  // The length as two bytes, high byte first: 384 becomes 1 and 0x80.
  sealed.set([wrapped.length >> 8, wrapped.length & 0xff], HEAD_LENGTH - 2)
  sealed.set(wrapped, HEAD_LENGTH)
  sealed.set(iv, PREFIX_LENGTH - IV_LENGTH)
  // Authenticates everything in front of the ciphertext. `slice` copies the bytes, so magic,
  // version, id, length, wrapped key and IV must all be written before this.
  const bound = {
    name: 'AES-GCM',
    iv,
    additionalData: sealed.slice(0, PREFIX_LENGTH),
    tagLength: TAG_LENGTH * 8,
  }
  // Web Crypto appends the tag to the ciphertext, so the result fills the array exactly to its
  // end.
  sealed.set(new Uint8Array(await crypto.subtle.encrypt(bound, fileKey, file)), PREFIX_LENGTH)
  return sealed
}
