/*
 * Encrypts a short file with freshly generated RSA keys and decrypts it again at fixed byte
 * positions, so a changed layout is noticed even if `seal` and its constants change together.
 * `keyPair` supplies the public key in the base64 form that `readKey` takes, and `open` needs the
 * private key of the same pair.
 */
import { expect, test } from 'vitest'
import { readKey, seal } from './seal'

async function keyPair(bits: number) {
  const rsa = {
    name: 'RSA-OAEP',
    hash: 'SHA-256',
    modulusLength: bits,
    publicExponent: new Uint8Array([1, 0, 1]),
  }
  const pair = await crypto.subtle.generateKey(rsa, true, ['encrypt', 'decrypt'])
  const der = new Uint8Array(await crypto.subtle.exportKey('spki', pair.publicKey))
  return { ...pair, der, base64: btoa(String.fromCharCode(...der)) }
}

/** Decrypts a file with hard-coded byte offsets, independently of the code that encrypted it. */
async function open(sealed: Uint8Array<ArrayBuffer>, privateKey: CryptoKey) {
  // A 3072-bit key wraps into 384 bytes, which follow the 15-byte head and end at 399. The 12-byte
  // IV ends at 411.
  const raw = await crypto.subtle.decrypt({ name: 'RSA-OAEP' }, privateKey, sealed.slice(15, 399))
  const fileKey = await crypto.subtle.importKey('raw', raw, 'AES-GCM', false, ['decrypt'])
  const bound = {
    name: 'AES-GCM',
    iv: sealed.slice(399, 411),
    additionalData: sealed.slice(0, 411),
  }
  return new Uint8Array(await crypto.subtle.decrypt(bound, fileKey, sealed.slice(411)))
}

test('an encrypted file can be decrypted with the private key, unless its header was changed', async () => {
  const { base64, der, privateKey } = await keyPair(3072)
  const key = await readKey(base64)
  const file = new TextEncoder().encode('订单 1001')
  const [one, other] = [await seal(file, key), await seal(file, key)]

  const id = new Uint8Array(await crypto.subtle.digest('SHA-256', der)).slice(0, 8)
  // After the format version 1 and the key id come two length bytes, high byte first: 1 * 256 +
  // 0x80 = 384.
  const head = [...new TextEncoder().encode('LHO1'), 1, ...id, 1, 0x80]
  for (const sealed of [one, other]) {
    expect([...sealed.slice(0, 15)]).toEqual(head)
    // 427 is the 411 bytes before the ciphertext plus the 16-byte tag after it.
    expect(sealed.length).toBe(file.length + 427)
    expect(await open(sealed, privateKey)).toEqual(file)
  }
  expect(one.slice(15)).not.toEqual(other.slice(15))

  // Comes last because it alters `one`. Key and ciphertext are intact, but the header is
  // authenticated too, so decryption fails.
  one[0] = 0
  await expect(open(one, privateKey)).rejects.toThrow()
})

test('a public key of the wrong length is refused', async () => {
  const { base64 } = await keyPair(2048)
  await expect(seal(new Uint8Array(3), await readKey(base64))).rejects.toThrow('上传证书长度不对')
})
