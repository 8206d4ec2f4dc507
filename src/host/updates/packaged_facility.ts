import type { AppUpdater } from 'electron-updater'
import { readRelease } from './facility'
import type { InstallerFacility } from './facility'

/** Leaves every decision to the client: nothing is downloaded or installed by itself. */
export function createFacility(updater: AppUpdater): InstallerFacility {
  updater.autoDownload = false
  updater.autoInstallOnAppQuit = false
  updater.allowDowngrade = false
  // Nobody signs the feed, and it could hand a second package to the signed installer.
  updater.disableWebInstaller = true

  return Object.freeze({
    async readFeed(folder: string) {
      updater.setFeedURL({ provider: 'generic', url: folder })
      return readRelease((await updater.checkForUpdates())?.updateInfo)
    },
    download: () => updater.downloadUpdate(),
    quitAndInstall: () => updater.quitAndInstall(false, true),
  })
}

/** The installer facility of a packaged client. Elsewhere it can't even be loaded. */
export async function openPackagedFacility(): Promise<InstallerFacility> {
  const { default: library } = await import('electron-updater')
  return createFacility(library.autoUpdater)
}
