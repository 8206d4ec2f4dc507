const MARK = [0xef, 0xbb, 0xbf]

/** The service's file, when it is one: it begins with the mark of its encoding. */
export const themeCsvBytes = (data: unknown): Uint8Array<ArrayBuffer> | null =>
  data instanceof Uint8Array && MARK.every((byte, at) => data[at] === byte)
    ? (data as Uint8Array<ArrayBuffer>)
    : null
