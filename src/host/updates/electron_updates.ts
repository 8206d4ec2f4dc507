/*
 * Connects the updater and its schedule to Electron's dialogs, the app version and the packaged
 * installer. Scheduled checks and refusals reach `updater.check` through the watch, while
 * `checkAndReport` calls it directly and shows the result. No check is scheduled until
 * `startChecks` is called.
 */
import { app, dialog } from 'electron'
import type { AppConfig } from '../config/config'
import type { Session } from '../login/session'
import type { Fetch } from '../service/send_request'
import { openPackagedInstaller } from './packaged_installer'
import { createUpdateWatch } from './update_watch'
import { createUpdater } from './updater'

export interface UpdatesDeps {
  readonly config: AppConfig
  readonly session: Session
  readonly fetch: Fetch
  readonly warn: (text: string) => void
}

/** Checks for updates on a schedule, on request, and when the client is refused as too old. */
export function setUpUpdates({ config, session, fetch, warn }: UpdatesDeps) {
  // The person is passed as a function because the login can change while the client runs; without
  // a login it gives null.
  const updater = createUpdater(config, () => session.state().me?.person_no ?? null, {
    fetch,
    version: app.getVersion(),
    openInstaller: openPackagedInstaller,
    warnForced: (message) =>
      dialog.showMessageBox({ type: 'warning', title: 'OA 必须更新', message, buttons: ['确定'] }),
  })
  const { start, upgradeRequired } = createUpdateWatch({
    check: updater.check,
    now: Date.now,
    warn,
  })

  return Object.freeze({
    ...updater,
    upgradeRequired,
    startChecks: start,
    async checkAndReport() {
      const { message } = await updater.check()
      await dialog.showMessageBox({ type: 'info', title: '检查更新', message })
    },
  })
}
