import { existsSync, writeFileSync } from 'node:fs'

/** A file that remembers that a one-time step is done. */
export const createMarker = (file: string) =>
  Object.freeze({
    exists: () => existsSync(file),
    write: (text = '1') => writeFileSync(file, text),
  })

export type Marker = ReturnType<typeof createMarker>
