import { existsSync, writeFileSync } from 'node:fs'

/** A file whose existence marks a one-time step as done. */
export const createMarker = (file: string) =>
  Object.freeze({
    exists: () => existsSync(file),
    write: (text = '1') => writeFileSync(file, text),
  })

export type Marker = ReturnType<typeof createMarker>
