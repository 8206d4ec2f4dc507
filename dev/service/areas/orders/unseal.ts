/*
 * Opens an uploaded order file in two steps: an RSA private key recovers the AES key from the
 * header, and that key decrypts and authenticates the rest.
 */
import {
  constants,
  createDecipheriv,
  createHash,
  createPrivateKey,
  privateDecrypt,
} from 'node:crypto'
import { SAMPLE_KEY } from './sample_key'

/**
 * Offsets into the sealed bytes: the encrypted key fills 15 to 398, the 12-byte IV 399 to 410,
 * then comes the encrypted file, and the last 16 bytes are the tag.
 */
const KEY_AT = 15
const IV_AT = 399
const FILE_AT = 411
const TAG_LENGTH = 16

/** Decrypts an order file. Null if it was encrypted for another service, or changed on the way. */
export function unseal(sealed: Uint8Array): Buffer | null {
  try {
    const key = privateDecrypt(
      {
        key: createPrivateKey(SAMPLE_KEY),
        padding: constants.RSA_PKCS1_OAEP_PADDING,
        oaepHash: 'sha256',
      },
      sealed.subarray(KEY_AT, IV_AT),
    )
    const file = createDecipheriv('aes-256-gcm', key, sealed.subarray(IV_AT, FILE_AT))
    // The whole header is authenticated as well, so a change in its first 15 bytes, which aren't
    // used otherwise, also makes `final` throw.
    file.setAAD(sealed.subarray(0, FILE_AT))
    file.setAuthTag(sealed.subarray(-TAG_LENGTH))
    return Buffer.concat([file.update(sealed.subarray(FILE_AT, -TAG_LENGTH)), file.final()])
  } catch {
    return null
  }
}

export const sha256Of = (bytes: Uint8Array) => createHash('sha256').update(bytes).digest('hex')
