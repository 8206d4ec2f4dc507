import type { InstallerFacility } from './facility'

/** The installer facility of a packaged client. Elsewhere it can't even be loaded. */
export async function openPackagedFacility(beforeQuit: () => void): Promise<InstallerFacility> {
  const { default: updater } = await import('electron-updater')
  const { autoUpdater } = updater
  autoUpdater.autoDownload = false
  autoUpdater.autoInstallOnAppQuit = false
  autoUpdater.allowDowngrade = false

  return Object.freeze({
    async readFeed(folder: string) {
      autoUpdater.setFeedURL({ provider: 'generic', url: folder })
      return (await autoUpdater.checkForUpdates())?.updateInfo ?? null
    },
    download: () => autoUpdater.downloadUpdate(),
    quitAndInstall() {
      beforeQuit()
      autoUpdater.quitAndInstall(false, true)
    },
  })
}
