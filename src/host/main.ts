/** The entry of the main process: one client for each person, built step by step. */
import { errText } from './error_text'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { app, dialog, ipcMain, Menu, shell, Tray } from 'electron'
import { brandTitle } from '../core/brand'
import { EVENTS } from '../shared/channels'
import type { NavPayload } from '../shared/records'
import { createAnswers } from './channels'
import { createExpiryWatch } from './expiry_watch'
import { registerAnswers } from './guards'
import { createLoginItem, HIDDEN_ARG } from './login_item'
import { createMarker } from './marker'
import { openDefaultApps } from './preferences/default_apps'
import { openPreferences } from './preferences/shell_preferences'
import type { Preferences } from './preferences/shell_preferences'
import { openReminders } from './reminders/shell_reminders'
import type { Reminders } from './reminders/shell_reminders'
import { sampleFiles, sampleVoice } from './reminders/voice_samples'
import { loadAppConfig } from './service/config'
import { APP_ID } from './service/deployment'
import { createLinkOpener } from './service/open_link'
import { createSession } from './service/session'
import type { Session } from './service/session'
import { shellMeans, shellProtection } from './service/shell_means'
import { createSecureTokenStore } from './service/token_file'
import { openPackagedFacility } from './updates/packaged_facility'
import { cleanupLegacyInstall, uninstallLegacyOaClient } from './updates/shell_cleanups'
import { createUpdateWatch } from './updates/update_watch'
import { createUpdater } from './updates/updater'
import { openShellWindows } from './windows/shell_windows'
import { createTray } from './windows/tray'
import type { ClientTray } from './windows/tray'
import { createTrayHint } from './windows/tray_hint'

const EXPIRY_CHECK_MS = 60_000

const warn = (text: string) => console.warn(`[molvan] ${text}`)
const marker = (name: string) => createMarker(join(app.getPath('userData'), name))
const resource = (name: string) =>
  app.isPackaged
    ? join(process.resourcesPath, name)
    : fileURLToPath(new URL(`../../resources/${name}`, import.meta.url))

type PageTarget = Partial<NavPayload> & Pick<NavPayload, 'page'>

function watchExpiry(session: Session, balloon: (title: string, text: string) => void) {
  const { check } = createExpiryWatch({
    now: Date.now,
    expiresAt: session.expiresAtMs,
    warn: (minutes) =>
      balloon('登录即将到期', `约 ${minutes} 分钟后登录到期，到期后提醒会暂停，请到时重新登录`),
  })
  setInterval(check, EXPIRY_CHECK_MS)
}

async function boot() {
  Menu.setApplicationMenu(null)
  const config = loadAppConfig(app.isPackaged)
  const loginItem = createLoginItem({
    app,
    name: APP_ID,
    switchedOnOnce: marker('autolaunch_default_on'),
  })
  cleanupLegacyInstall(loginItem)
  loginItem.applyAutoLaunchDefault()
  uninstallLegacyOaClient(config.legacy_oa_client, APP_ID)

  const windows = openShellWindows(resource('icon.ico'))
  app.on('second-instance', windows.showMainWindow)
  app.on('before-quit', windows.markQuitting)
  function openPage({ page, focusId = null, conversationId = null, aiLink }: PageTarget) {
    windows.showMainWindow()
    const payload: NavPayload = { page, focusId, conversationId, ...(aiLink && { aiLink }) }
    windows.sendToMain(EVENTS.navigate, payload)
  }

  // The session speaks before these are there.
  let tray: ClientTray | null = null
  let preferences: Preferences | null = null
  let reminders: Reminders | null = null
  const balloon = (title: string, text: string) => tray?.trayBalloon(title, text)

  const means = shellMeans()
  const tokens = createSecureTokenStore(app.getPath('userData'), shellProtection)
  const session = createSession(
    config,
    tokens,
    {
      onChange(state) {
        windows.sendToChatWindows(EVENTS.authChanged, state)
        tray?.setTraySignedIn(state.loggedIn)
        preferences?.quiet.refresh()
        reminders?.follow(state)
      },
      onExpired: () => balloon('登录已过期', '提醒已暂停，请打开 OA 重新登录'),
      onUpgradeRequired: () => updateWatch.upgradeRequired(),
    },
    { ...means, token: await tokens.load(), warn },
  )

  const updater = createUpdater(config, () => session.state().me?.person_no ?? null, {
    fetch: means.fetch,
    version: app.getVersion(),
    facility: openPackagedFacility,
    warnForced: (message) =>
      dialog.showMessageBox({
        type: 'warning',
        title: 'OA 必须更新',
        message,
        buttons: ['确定'],
      }),
  })
  const updateWatch = createUpdateWatch({ check: updater.check, now: Date.now, warn })
  preferences = openPreferences(session, {
    onFocusChange() {
      tray?.refreshTray()
      windows.sendToMain(EVENTS.quietChanged, null)
    },
    speakSummary: () => void reminders?.speakUnreadSummary(),
    onLockChange: windows.refreshPopup,
    sendToMain: windows.sendToMain,
    warn,
  })
  const { local, quiet } = preferences
  reminders = openReminders({
    config,
    session,
    preferences,
    windows,
    setTrayUnread: (count) => tray?.setTrayUnread(count),
    openInbox: (focusId) => openPage({ page: 'inbox', focusId }),
    warn,
  })

  registerAnswers(
    ipcMain,
    windows,
    createAnswers({
      config,
      loginItem,
      session,
      updater,
      version: app.getVersion(),
      windows,
      openLink: createLinkOpener({
        config,
        person: () => session.state().me,
        openExternal: (url) => shell.openExternal(url),
        openPage,
      }),
      preferences,
      reminders,
      sampleVoice: sampleVoice({
        readLocal: sampleFiles(resource('voice_samples')),
        request: session.api.request,
      }),
      openDefaultApps: () =>
        openDefaultApps({
          platform: process.platform,
          openExternal: (url) => shell.openExternal(url),
        }),
    }),
  )

  const hint = marker('tray_hint_shown')
  windows.createMainWindow({
    startHidden: process.argv.includes(HIDDEN_ARG) && session.state().loggedIn,
    onHiddenToTray: createTrayHint({
      shown: hint.exists,
      markShown: () => hint.write(),
      balloon,
      warn,
    }),
    closeToTray: () => local.prefs().closeToTray,
  })
  tray = createTray(
    {
      openPage: (page) => openPage({ page }),
      openFeedback() {
        windows.showMainWindow()
        windows.sendToMain(EVENTS.openFeedback, null)
      },
      isAutoLaunch: loginItem.isAutoLaunch,
      setAutoLaunch: loginItem.setAutoLaunch,
      async checkUpdate() {
        const { message } = await updater.check()
        await dialog.showMessageBox({ type: 'info', title: '检查更新', message })
      },
      focusState: quiet.state,
      focusAct: quiet.act,
      quit: () => app.quit(),
      brand: () => brandTitle(session.state().me),
    },
    {
      icon: () => new Tray(resource('tray.png')),
      menu: Menu.buildFromTemplate,
      version: app.getVersion(),
    },
  )
  tray.setTraySignedIn(session.state().loggedIn)
  quiet.refresh()

  if (session.state().loggedIn) {
    void session.refreshMe()
    void session.refreshCanDraw()
    reminders.follow(session.state())
  }
  watchExpiry(session, balloon)
  updateWatch.start()
}

app.setAppUserModelId(APP_ID)
if (app.requestSingleInstanceLock()) {
  // The client goes on in the tray.
  app.on('window-all-closed', () => undefined)
  app
    .whenReady()
    .then(boot)
    .catch((error: unknown) => {
      const text = errText(error)
      dialog.showErrorBox('岚禾百货·OA 启动失败', text)
      app.exit(1)
    })
} else {
  app.quit()
}
