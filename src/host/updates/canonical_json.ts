import { isObj } from '../../core/tools/readers'

/**
 * One text for each value, whatever the order of its keys and its white space were:
 * the form that is signed. It is written straight from the value, since a copy would
 * lose a key such as "__proto__".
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
