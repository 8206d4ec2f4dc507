/*
 * Encrypts and decrypts strings with a key kept in the user data folder. The key is created on
 * first use and read again for each call, so text can only be decrypted while that folder holds
 * the same key.
 */
import type { SafeStorage } from 'electron'
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { folderOf } from './folders'
import type { PartOf } from './real'

const CIPHER = 'aes-256-gcm'
const NONCE_BYTES = 12
const TAG_BYTES = 16

/** The encryption key, from a file that only its owner can read. A real keystore would be safer. */
function ownKey() {
  const file = join(folderOf('userData'), 'keystore.key')
  if (!existsSync(file)) {
    mkdirSync(folderOf('userData'), { recursive: true })
    // With `wx`, writing fails if the file has appeared since the check, rather than replacing a
    // key already in use.
    writeFileSync(file, randomBytes(32), { mode: 0o600, flag: 'wx' })
  }
  return readFileSync(file)
}

function encrypt(plain: string) {
  // GCM must never use a nonce twice with the same key, so each text gets a new one.
  const nonce = randomBytes(NONCE_BYTES)
  const cipher = createCipheriv(CIPHER, ownKey(), nonce)
  const hidden = Buffer.concat([cipher.update(plain, 'utf8'), cipher.final()])
  // `decrypt` relies on this order: 5 bytes of text give 12 + 16 + 5 = 33 bytes.
  return Buffer.concat([nonce, cipher.getAuthTag(), hidden])
}

function decrypt(encrypted: Buffer) {
  const nonce = encrypted.subarray(0, NONCE_BYTES)
  const tag = encrypted.subarray(NONCE_BYTES, NONCE_BYTES + TAG_BYTES)
  const decipher = createDecipheriv(CIPHER, ownKey(), nonce, { authTagLength: TAG_BYTES })
  decipher.setAuthTag(tag)
  const hidden = encrypted.subarray(NONCE_BYTES + TAG_BYTES)
  // `final` throws if the tag doesn't match, which rejects the promise of `decryptStringAsync`.
  return Buffer.concat([decipher.update(hidden), decipher.final()]).toString('utf8')
}

export const safeStorage = {
  isAsyncEncryptionAvailable: () => Promise.resolve(true),
  getSelectedStorageBackend: () => 'gnome_libsecret' as const,
  encryptStringAsync: async (plain: string) => encrypt(plain),
  decryptStringAsync: async (encrypted: Buffer) => ({
    shouldReEncrypt: false,
    result: decrypt(encrypted),
  }),
} satisfies PartOf<SafeStorage>
