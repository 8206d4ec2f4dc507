import type { NativeImage } from 'electron'
import { readFileSync } from 'node:fs'
import { extname } from 'node:path'
import type { PartOf } from './real'

const KINDS: Readonly<Record<string, string>> = { '.png': 'image/png', '.ico': 'image/x-icon' }

/** PNG files have their width and height at fixed positions. */
const sizeOf = (png: Buffer) =>
  png.length < 24
    ? { width: 0, height: 0 }
    : { width: png.readUInt32BE(16), height: png.readUInt32BE(20) }

export const pictureOf = (bytes: Buffer, kind = 'image/png') =>
  ({
    isEmpty: () => bytes.length === 0,
    getSize: () => sizeOf(bytes),
    toPNG: () => bytes,
    toDataURL: () => `data:${kind};base64,${bytes.toString('base64')}`,
  }) satisfies PartOf<NativeImage> as unknown as NativeImage

/** As in Electron, a missing file gives an empty image. */
export const nativeImage = {
  createEmpty: () => pictureOf(Buffer.alloc(0)),
  createFromPath(path: string) {
    try {
      return pictureOf(readFileSync(path), KINDS[extname(path)])
    } catch {
      return pictureOf(Buffer.alloc(0))
    }
  },
}
