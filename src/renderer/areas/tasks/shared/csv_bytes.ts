const BYTE_ORDER_MARK = [0xef, 0xbb, 0xbf]

/**
 * Returns the bytes of a CSV file from the service. Null if they lack the UTF-8 byte order mark with
 * which all CSV files of the service begin.
 */
export const themeCsvBytes = (data: unknown): Uint8Array<ArrayBuffer> | null =>
  data instanceof Uint8Array && BYTE_ORDER_MARK.every((byte, at) => data[at] === byte)
    ? (data as Uint8Array<ArrayBuffer>)
    : null
