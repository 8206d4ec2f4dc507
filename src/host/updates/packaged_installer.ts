import type { AppUpdater, CancellationToken } from 'electron-updater'
import { readRelease } from './update_installer'
import type { UpdateInstaller } from './update_installer'

/** Wraps electron-updater so that nothing is downloaded or installed automatically. */
export function createUpdateInstaller(
  updater: AppUpdater,
  download: CancellationToken,
): UpdateInstaller {
  updater.autoDownload = false
  updater.autoInstallOnAppQuit = false
  updater.allowDowngrade = false
  // The feed isn't signed and could name an extra package for the signed installer to install.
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
 * Creates a new installer for each download: a reused one would return an unfinished download
 * instead of starting a new one. The library is imported here because it only works in a packaged
 * client.
 */
export async function openPackagedInstaller(): Promise<UpdateInstaller> {
  const { default: library } = await import('electron-updater')
  return createUpdateInstaller(new library.NsisUpdater(), new library.CancellationToken())
}
