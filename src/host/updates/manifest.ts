/*
 * Turns the text of a manifest into a payload that is both signed and well formed, or into a
 * reason for refusing it. The signature covers the canonical JSON of `payload`, so key order and
 * white space in the received text don't matter. The payload's fields are checked only after the
 * signature holds.
 */
import { createPublicKey, verify } from 'node:crypto'
import { nonBlank, isObj, obj } from '../../core/tools/readers'
import { canonicalJson } from './canonical_json'
import { checkPayload } from './payload'
import type { UpdatePayload } from './payload'

/** The bytes that precede a raw Ed25519 key in SPKI format (RFC 8410). */
const ED25519_SPKI_PREFIX = Buffer.from('302a300506032b6570032100', 'hex')

export type Verified =
  | { readonly ok: true; readonly payload: UpdatePayload }
  | { readonly ok: false; readonly reason: string }

function publicKeyOf(base64: string) {
  const raw = Buffer.from(base64, 'base64')
  if (raw.length !== 32) throw new Error('Ed25519 公钥必须是 32 字节')
  return createPublicKey({
    key: Buffer.concat([ED25519_SPKI_PREFIX, raw]),
    format: 'der',
    type: 'spki',
  })
}

function isSigned(payload: unknown, signature: Buffer, publicKey: string): boolean {
  // Outside the `try` on purpose: a malformed configured key throws instead of passing for a bad
  // signature.
  const key = publicKeyOf(publicKey)
  try {
    // Ed25519 takes no separate digest algorithm, hence null. A payload that can't be serialised
    // throws here and counts as unsigned.
    return verify(null, Buffer.from(canonicalJson(payload)), key, signature)
  } catch {
    return false
  }
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return null
  }
}

/** Verifies the signature of an update manifest, then checks the payload. */
export function verifyManifest(text: string, publicKey: string): Verified {
  const refuse = (reason: string) => ({ ok: false, reason }) as const
  const manifest = obj(parse(text))
  if (manifest === null) return refuse('清单不是合法 JSON 对象')
  const signature = nonBlank(manifest.signature)
  if (signature === null) return refuse('清单没有签名')
  const { payload } = manifest
  if (!isObj(payload)) return refuse('payload 必须是对象')
  const bytes = Buffer.from(signature, 'base64')
  if (bytes.length !== 64) return refuse('签名长度不对')
  if (!isSigned(payload, bytes, publicKey)) return refuse('清单签名校验失败')
  const fault = checkPayload(payload)
  return fault === null ? { ok: true, payload: payload as unknown as UpdatePayload } : refuse(fault)
}
