const BASE64 = /^(?:[A-Za-z0-9+/]{4})*(?:[A-Za-z0-9+/]{2}==|[A-Za-z0-9+/]{3}=)?$/

/** Decodes base64. Null if empty or invalid; `Buffer` alone would skip invalid characters. */
export const decodeBase64 = (value: unknown): Buffer | null =>
  typeof value === 'string' && value !== '' && BASE64.test(value)
    ? Buffer.from(value, 'base64')
    : null
