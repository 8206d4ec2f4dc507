const KIB = 1024
const MIB = 1024 * KIB
const GIB = 1024 * MIB

const unitOf = (bytes: number) =>
  bytes >= GIB
    ? { size: GIB, name: '吉' }
    : bytes >= MIB
      ? { size: MIB, name: '兆' }
      : { size: KIB, name: '千字节' }

/** Formats a file size, such as "1.5 千字节". */
export function sizeText(bytes: number): string {
  const { size, name } = unitOf(bytes)
  return `${(bytes / size).toFixed(1)} ${name}`
}

/** Formats the progress of a download, such as "0.5 / 2.0 兆"; empty while the total is unknown. */
export function progressSizeText(received: number, total: number): string {
  if (total <= 0) return ''
  const { size, name } = unitOf(total)
  return `${(received / size).toFixed(1)} / ${(total / size).toFixed(1)} ${name}`
}
