import { app } from 'electron'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'

/** A file that the client keeps for the person who uses this computer. */
export const userFile = (...names: string[]) => join(app.getPath('userData'), ...names)

/** A file that is shipped beside the client. */
export const resource = (name: string) =>
  app.isPackaged
    ? join(process.resourcesPath, name)
    : fileURLToPath(new URL(`../../resources/${name}`, import.meta.url))
