import { app } from 'electron'
import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'

/** Sets the folder for the client's data. A client run from its sources has its own folder. */
export function chooseUserFolder() {
  const folder = join(app.getPath('appData'), app.isPackaged ? 'lanhe-oa' : 'lanhe-oa-dev')
  mkdirSync(folder, { recursive: true })
  app.setPath('userData', folder)
}

/** The path of a file in the client's data folder. */
export const userFile = (...names: string[]) => join(app.getPath('userData'), ...names)

/** The path of a file from `resources`, which is installed with the client. */
export const resource = (name: string) =>
  app.isPackaged
    ? join(process.resourcesPath, name)
    : fileURLToPath(new URL(`../../resources/${name}`, import.meta.url))
