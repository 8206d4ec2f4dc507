/** Entry point of the main process: `boot` creates its parts and connects them. */
import { app, dialog, ipcMain, Menu } from 'electron'
import { brandTitle } from '../core/brand'
import { withinSpeakHours } from '../core/local_behavior'
import { EVENTS } from '../shared/channels'
import { createAssistant } from './assistant/assistant'
import { chooseUserFolder, resource, userFile } from './base/client_files'
import { createErrorLog } from './base/error_log'
import { errText } from './base/error_text'
import { createLineLog } from './base/line_log'
import { createMarker } from './base/marker'
import { warn } from './base/warn'
import { loadAppConfig } from './config/config'
import { APP_ID } from './config/deployment'
import { setUpDrawing } from './drawing_app/electron_drawing'
import { registerHandlers } from './guards'
import { cleanupLegacyInstall, uninstallLegacyOaClient } from './legacy_clients/electron_cleanups'
import { electronDeps, electronProtection } from './login/electron_deps'
import { createExpiryWatch } from './login/expiry_watch'
import { createSession } from './login/session'
import { createSecureTokenStore } from './login/token_file'
import { setUpPreferences } from './preferences/electron_preferences'
import { createLoginItem, HIDDEN_ARG } from './preferences/login_item'
import { setUpReminders } from './reminders/reminders'
import { createHandlers } from './request_handlers'
import { setUpUpdates } from './updates/electron_updates'
import { openTray } from './windows/electron_tray'
import { openWindows } from './windows/electron_windows'
import { createTrayHint } from './windows/tray_hint'

/**
 * A login that nears its end is noticed at the next check, so the message may come up to a minute
 * late.
 */
const EXPIRY_CHECK_MS = 60_000

/**
 * The await on the stored token is the only one in here. The rest then runs without a break, so no
 * event can arrive between the creation of a part and the connection of its listeners further
 * down. An error thrown at any step rejects the promise and ends in the start-up error box at the
 * bottom.
 */
async function boot() {
  // macOS needs the menu for the shortcuts to copy, paste and quit.
  if (process.platform !== 'darwin') Menu.setApplicationMenu(null)
  const config = loadAppConfig(app.isPackaged)
  const loginItem = createLoginItem({
    app,
    name: APP_ID,
    program: process.execPath,
    switchedOnOnce: createMarker(userFile('autolaunch_default_on')),
  })
  cleanupLegacyInstall(loginItem)
  // Acts only in a packaged client whose marker file doesn't exist yet. On later runs the marker
  // is there, and the user's own choice stands.
  loginItem.applyAutoLaunchDefault()
  uninstallLegacyOaClient(config.legacy_oa_client, APP_ID)

  // Each part depends only on parts that are created above it.
  const windows = openWindows()
  // A second start of the client fails to get the lock and quits. Electron then emits this event
  // in the first process, which shows its window instead.
  app.on('second-instance', windows.showMainWindow)
  // Electron emits this before it starts to close windows, so the windows know of the quit by the
  // time their close events arrive.
  app.on('before-quit', windows.markQuitting)
  const deps = electronDeps()
  const tokens = createSecureTokenStore(app.getPath('userData'), electronProtection)
  const session = createSession(config, tokens, { ...deps, token: await tokens.load(), warn })
  const updates = setUpUpdates({ config, session, fetch: deps.fetch, warn })
  const preferences = setUpPreferences(session, {
    sendToMain: windows.sendToMain,
    onLockChange: windows.refreshPopup,
    warn,
  })
  const { local, quiet } = preferences
  // The tray gets functions and not values, so that it can ask for the present state each time it
  // needs it.
  const tray = openTray({
    showWindow: windows.showMainWindow,
    openPage: (page) => windows.openPage({ page }),
    openFeedback: windows.openFeedback,
    canDraw: session.canDraw,
    startDrawing: windows.startDrawing,
    isAutoLaunch: loginItem.isAutoLaunch,
    setAutoLaunch: loginItem.setAutoLaunch,
    checkUpdate: updates.checkAndReport,
    focusState: quiet.state,
    focusAct: quiet.act,
    quit: windows.requestQuit,
    brand: () => brandTitle(session.state().me),
  })
  const reminders = setUpReminders({
    config,
    session,
    preferences,
    windows,
    setTrayUnread: tray.setTrayUnread,
    openInbox: (focusId) => windows.openPage({ page: 'inbox', focusId }),
    warn,
  })
  const assistant = createAssistant(session.api.openStream, windows)
  const drawing = setUpDrawing({ config, session, sendToMain: windows.sendToMain })

  // All parts exist now: connect their events.
  session.onChange((state) => {
    // A sign-in, sign-out or other session change passes through here. `quiet.refresh()` also
    // emits a change of its own, so the listener further down redraws the tray as well.
    windows.sendToChatWindows(EVENTS.authChanged, state)
    tray.setTraySignedIn(state.loggedIn)
    quiet.refresh()
    reminders.follow(state)
  })
  session.onExpired(() => tray.trayBalloon('登录已过期', '提醒已暂停，请打开 OA 重新登录'))
  session.onUpgradeRequired(updates.upgradeRequired)
  // The event carries null and no state, so a page that shows focus mode has to ask for the new
  // state.
  quiet.onChange(() => {
    tray.refreshTray()
    windows.sendToMain(EVENTS.quietChanged, null)
  })
  quiet.onSummaryDue(() => {
    // A summary that falls due outside the speak hours is dropped, not postponed. With hours until
    // 18:30, a focus that ends at 18:28 has its summary due at 18:33, and nothing is spoken.
    if (withinSpeakHours(local.prefs(), Date.now())) void reminders.speakUnreadSummary()
  })

  windows.onChatPageLost((window) => {
    if (window === 'main') preferences.popupVoice.bridge.pageLost()
  })

  const requestHandlers = createHandlers({
    config,
    loginItem,
    session,
    updater: updates,
    version: app.getVersion(),
    windows,
    preferences,
    reminders,
    assistant,
    drawing,
    samplesFolder: resource('voice_samples'),
    downloads: () => app.getPath('downloads'),
    openExternal: deps.openExternal,
  })
  // Must come before the main window is created: a page that sends a request without a registered
  // handler gets an error.
  registerHandlers(ipcMain, windows, requestHandlers)
  // Hidden only if the system started the client at login and a session exists. Without a session
  // the window is shown even with the argument, so that the person can sign in.
  windows.createMainWindow({
    startHidden: process.argv.includes(HIDDEN_ARG) && session.state().loggedIn,
    onHiddenToTray: createTrayHint({
      shownOnce: createMarker(userFile('tray_hint_shown')),
      balloon: tray.trayBalloon,
      warn,
    }),
    // Read at each call, so a changed setting counts without a restart.
    closeToTray: () => local.prefs().closeToTray,
  })

  // The session was created before its listeners were connected, so the state it started with is
  // passed on by hand.
  tray.setTraySignedIn(session.state().loggedIn)
  // Also starts the timer for a focus period that was saved before a restart. Creating quiet mode
  // starts none.
  quiet.refresh()
  // Starts polling for reminders, which also loads the person's record.
  if (session.state().loggedIn) reminders.follow(session.state())
  updates.startChecks()
  watchExpiry(session.expiresAtMs, tray.trayBalloon)
}

function watchExpiry(
  expiresAt: () => number | null,
  balloon: (title: string, text: string) => void,
) {
  const { check } = createExpiryWatch({
    now: Date.now,
    expiresAt,
    warn: (minutes) =>
      balloon('登录即将到期', `约 ${minutes} 分钟后登录到期，到期后提醒会暂停，请到时重新登录`),
  })
  // Never cleared: it runs as long as the process. The first check comes after one full interval.
  setInterval(check, EXPIRY_CHECK_MS)
}

/** Logs uncaught errors. Without a listener, Electron shows an English error dialog. */
function logUncaught() {
  const log = createLineLog(userFile('logs', 'client.log'), Date.now)
  const logError = createErrorLog((line) => {
    warn(line)
    // Line numbers in the stack are useful only together with the version.
    log(`${app.getVersion()} ${line}`)
  })
  // With a listener for each of these, Node no longer ends the process by itself on such an error.
  process.on('uncaughtException', logError)
  process.on('unhandledRejection', logError)
}

app.setAppUserModelId(APP_ID)
// Electron ties the single-instance lock to the user data folder, so the folder has to be chosen
// before the lock is requested.
chooseUserFolder()
if (app.requestSingleInstanceLock()) {
  // Without a listener Electron quits when the last window closes; the client stays in the tray.
  app.on('window-all-closed', () => undefined)
  app
    .whenReady()
    .then(boot)
    .then(logUncaught)
    .catch((error: unknown) => {
      // The process has to be ended explicitly, since the listener above keeps it alive without
      // windows. `app.exit` skips the `before-quit` event.
      dialog.showErrorBox('岚禾百货·OA 启动失败', errText(error))
      app.exit(1)
    })
} else {
  app.quit()
}
