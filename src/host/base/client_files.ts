import { app } from 'electron'
import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'

/** Where the client keeps all that it stores. One that runs from its sources leaves the installed one alone. */
export function chooseUserFolder() {
  const folder = join(app.getPath('appData'), app.isPackaged ? 'lanhe-oa' : 'lanhe-oa-dev')
  mkdirSync(folder, { recursive: true })
  app.setPath('userData', folder)
}

/** A file that the client keeps for the person who uses this computer. */
export const userFile = (...names: string[]) => join(app.getPath('userData'), ...names)

/** A file that is shipped beside the client. */
export const resource = (name: string) =>
  app.isPackaged
    ? join(process.resourcesPath, name)
    : fileURLToPath(new URL(`../../resources/${name}`, import.meta.url))
