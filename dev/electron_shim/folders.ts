/**
 * The folders that Electron reports to the client. OA_DATA_DIR moves those that the client writes
 * to.
 */
import { existsSync, readFileSync } from 'node:fs'
import { homedir, tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'

/** The project's folder. The path is right both from here and from the built `dist/standin`. */
export const appFolder = fileURLToPath(new URL('../..', import.meta.url))

export const { name, version } = JSON.parse(
  readFileSync(join(appFolder, 'package.json'), 'utf8'),
) as { name: string; version: string }

const DATA_FOLDERS: Partial<Record<NodeJS.Platform, string>> = {
  win32: process.env.APPDATA,
  darwin: join(homedir(), 'Library', 'Application Support'),
}

const dataDir = process.env.OA_DATA_DIR
const appData =
  dataDir ??
  DATA_FOLDERS[process.platform] ??
  process.env.XDG_CONFIG_HOME ??
  join(homedir(), '.config')

const folders = new Map([
  ['appData', appData],
  ['userData', join(appData, name)],
  ['home', homedir()],
  ['temp', dataDir ? join(dataDir, 'temp') : tmpdir()],
  ['exe', process.execPath],
  ['downloads', dataDir ? join(dataDir, 'downloads') : join(homedir(), 'Downloads')],
])

/** As in Electron, the new folder has to exist. */
export function moveFolder(which: string, path: string) {
  if (!existsSync(path)) throw new Error(`Failed to set path '${which}'`)
  folders.set(which, path)
}

export function folderOf(which: string): string {
  const folder = folders.get(which)
  if (folder === undefined) throw new Error(`Failed to get '${which}' path`)
  return folder
}
