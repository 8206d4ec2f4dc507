import { createHash, createPublicKey } from 'node:crypto'
import { isObj } from '../../core/tools/readers'
import type { AppInfo, OrderUploadKey } from '../../shared/records'
import { decodeBase64 } from '../base/base64'

/** The public keys for encrypting order files. */
export type OrderUploadConfig = AppInfo['orderUpload']

const ORDER_KEYS_MAX = 2
const ORDER_RSA_BITS = 3072
const ENTRY_KEYS = ['key_id', 'public_key_spki_base64']

/** A key's ID: the first 16 hex digits of the SHA-256 of its DER bytes. */
export const orderKeyId = (der: Buffer): string =>
  createHash('sha256').update(der).digest('hex').slice(0, 16)

function isRsaKey(der: Buffer): boolean {
  try {
    const key = createPublicKey({ key: der, format: 'der', type: 'spki' })
    return (
      key.asymmetricKeyType === 'rsa' &&
      key.asymmetricKeyDetails?.modulusLength === ORDER_RSA_BITS &&
      key.export({ format: 'der', type: 'spki' }).equals(der)
    )
  } catch {
    return false
  }
}

const unknownKeys = (raw: object, known: readonly string[]) =>
  Object.keys(raw)
    .filter((key) => !known.includes(key))
    .join('、')

function orderKeyProblem(entry: unknown): string | null {
  if (!isObj(entry)) return '必须是对象'
  const unknown = unknownKeys(entry, ENTRY_KEYS)
  if (unknown !== '') return `有不认识的配置项：${unknown}`
  const der = decodeBase64(entry.public_key_spki_base64)
  if (der === null) return '的公钥不是合法的 base64'
  if (!isRsaKey(der)) return '的公钥不是 RSA-3072 公钥'
  const id = entry.key_id
  if (typeof id !== 'string' || !/^[0-9a-f]{16}$/.test(id))
    return '的 key_id 必须是 16 位小写十六进制'
  return id === orderKeyId(der) ? null : '的 key_id 与公钥对不上'
}

function problemOf(raw: unknown): string | null {
  if (!isObj(raw)) return 'order_upload 必须是对象'
  const unknown = unknownKeys(raw, ['keys'])
  if (unknown !== '') return `order_upload 里不认识的配置项：${unknown}`
  const { keys } = raw
  if (!Array.isArray(keys)) return 'order_upload.keys 必须是数组'
  if (keys.length === 0) return 'order_upload.keys 不能为空'
  if (keys.length > ORDER_KEYS_MAX) return `order_upload.keys 最多 ${ORDER_KEYS_MAX} 项`
  for (const [at, entry] of keys.entries()) {
    const problem = orderKeyProblem(entry)
    if (problem !== null) return `order_upload.keys 第 ${at + 1} 项${problem}`
  }
  const ids = new Set((keys as OrderUploadKey[]).map(({ key_id }) => key_id))
  return ids.size === keys.length ? null : 'order_upload.keys 里有重复的 key_id'
}

/** Validates the keys. Never throws: invalid ones only disable the order upload. */
export function parseOrderUpload(raw: unknown): OrderUploadConfig {
  const problem = problemOf(raw)
  const keys = problem === null ? (raw as { keys: OrderUploadKey[] }).keys : []
  return Object.freeze({
    keys: Object.freeze(
      keys.map(({ key_id, public_key_spki_base64 }) =>
        Object.freeze({ key_id, public_key_spki_base64 }),
      ),
    ),
    problem,
  })
}
