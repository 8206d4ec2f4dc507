import type { AppUpdater, CancellationToken } from 'electron-updater'
import { readRelease } from './update_installer'
import type { UpdateInstaller } from './update_installer'

/** Leaves every decision to the client: nothing is downloaded or installed by itself. */
export function createUpdateInstaller(
  updater: AppUpdater,
  download: CancellationToken,
): UpdateInstaller {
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
    download(stop: AbortSignal, onProgress: () => void) {
      stop.addEventListener('abort', () => download.cancel())
      updater.on('download-progress', onProgress)
      return updater.downloadUpdate(download)
    },
    quitAndInstall: () => updater.quitAndInstall(false, true),
  })
}

/**
 * A new installer facility of a packaged client. One that was used before would hand out again
 * whatever it has not finished. Elsewhere it can't even be loaded.
 */
export async function openPackagedInstaller(): Promise<UpdateInstaller> {
  const { default: library } = await import('electron-updater')
  return createUpdateInstaller(new library.NsisUpdater(), new library.CancellationToken())
}
