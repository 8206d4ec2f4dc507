import { app } from 'electron'
import { existsSync, rmSync } from 'node:fs'
import { userFile } from '../base/client_files'
import { errText } from '../base/error_text'
import { createLineLog } from '../base/line_log'
import { createMarker } from '../base/marker'
import { warn } from '../base/warn'
import type { LegacyClientConfig } from '../config/legacy_client_config'
import type { LoginItem } from '../preferences/login_item'
import { runLegacyCleanup } from './legacy_cleanup'
import { runLegacyOaUninstall } from './legacy_uninstall'
import { runHidden, windowsRunValues } from './windows_programs'

const isWindowsBuild = () => app.isPackaged && process.platform === 'win32'
const common = () => ({
  exists: existsSync,
  log: createLineLog(userFile('logs', 'legacy_cleanup.log'), Date.now),
  now: Date.now,
})

/** Removes leftovers of earlier builds of this client. Errors must not stop the startup. */
export function cleanupLegacyInstall({ isAutoLaunch, setAutoLaunch }: LoginItem) {
  try {
    runLegacyCleanup({
      ...common(),
      appData: app.getPath('appData'),
      userData: app.getPath('userData'),
      removeFile: (path) => rmSync(path),
      runValues: isWindowsBuild() ? windowsRunValues(app) : null,
      isAutoLaunch,
      setAutoLaunch,
      done: createMarker(userFile('legacy_cleanup_done')),
    })
  } catch (error) {
    warn(`旧版残留清理失败：${errText(error)}`)
  }
}

/** Uninstalls the older OA client in the background, so that the startup isn't delayed. */
export function uninstallLegacyOaClient(config: LegacyClientConfig, ownRunValue: string) {
  if (!isWindowsBuild()) return
  const { LOCALAPPDATA, APPDATA, ProgramFiles: PROGRAMFILES } = process.env
  setImmediate(() => {
    runLegacyOaUninstall({
      ...common(),
      config,
      userFolders: { LOCALAPPDATA, APPDATA, PROGRAMFILES },
      runHidden,
      runValues: windowsRunValues(app),
      ownRunValue,
      done: createMarker(userFile('legacy_oa_uninstall_done')),
      sleep: (ms) => new Promise((resolve) => setTimeout(resolve, ms)),
    }).catch((error: unknown) => {
      warn(`旧 OA 客户端卸载失败：${errText(error)}`)
    })
  })
}
