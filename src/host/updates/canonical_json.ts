import { isObj } from '../../core/tools/readers'

/**
 * Serialises a value for signing, with sorted keys and no white space. Calling `JSON.stringify` on
 * a sorted copy instead would lose a key such as "__proto__".
 */
export function canonicalJson(value: unknown): string {
  if (value === null || typeof value === 'boolean' || typeof value === 'string')
    return JSON.stringify(value)
  if (typeof value === 'number') {
    if (!Number.isFinite(value)) throw new Error('清单里不能有非有限数字')
    return JSON.stringify(value)
  }
  if (Array.isArray(value)) return `[${value.map(canonicalJson).join(',')}]`
  if (!isObj(value)) throw new Error(`清单里不能有 ${typeof value}`)
  const entries = Object.keys(value)
    .sort()
    .map((key) => `${JSON.stringify(key)}:${canonicalJson(value[key])}`)
  return `{${entries.join(',')}}`
}
