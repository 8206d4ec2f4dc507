/*
 * Ties launching and installing the drawing application to Electron, the registry, the OA session
 * and a log file. The launch controller is built first, from functions that find the program, open
 * the ticket pipe and start the program. The installer then gets the controller's `launchExe`, so
 * that a newly installed program starts through the same controller. Ticket requests run from the
 * pipe session through `requestTicket` to the OA server. Both parts share one log, and download
 * progress goes to the main window.
 */
import { app, shell } from 'electron'
import { randomBytes } from 'node:crypto'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { obj, str, wholeNumber } from '../../core/tools/readers'
import { systemTimers } from '../../core/tools/timers'
import { EVENTS } from '../../shared/channels'
import type { SendEvent } from '../../shared/channels'
import { userFile } from '../base/client_files'
import { createLineLog } from '../base/line_log'
import { nullOnTimeout } from '../base/timeouts'
import type { AppConfig } from '../config/config'
import type { Session } from '../login/session'
import { detectPixora } from './detection'
import { siteGet } from './electron_get'
import { createPixoraInstaller } from './installer'
import { startPipeSession } from './launch_session'
import { createLaunchController, PROTOCOL_RE } from './launcher'
import { createNetPipeListener } from './pipe_listener'
import { MSG_FALLBACK } from './pipe_protocol'
import type { TicketResult } from './pipe_protocol'
import { PIXORA_COMMAND_KEY, PIXORA_KEY, regQuery } from './registry'
import { isFile, spawnExe } from './start_program'

const LAUNCH_URL = 'pixora://launch'
const OLD_SHORTCUT = 'Microsoft/Windows/Start Menu/Programs/Pixora 澜图工坊客户端.lnk'
/** Timeout for finding the program that opens the launch URL. */
const HANDLER_TIMEOUT = { totalMs: 3000 }
const DOWNLOAD_FOLDER = 'lhoa_pixora_installer'

export interface DrawingDeps {
  readonly config: Pick<AppConfig, 'pixora_base_url'>
  readonly session: Pick<Session, 'watchLogin'> & {
    readonly api: Pick<Session['api'], 'requestMain'>
  }
  /** Sends an event to the main window. */
  readonly sendToMain: SendEvent
}

/**
 * Makes the function that logs launches and installations. Write errors are ignored, so that these
 * don't fail.
 */
function openLog() {
  const write = createLineLog(userFile('logs', 'pixora_launch.log'), Date.now)
  return (text: string) => {
    try {
      write(text)
    } catch {
      // There is no other place to report this.
    }
  }
}

/** The program that opens the launch URL. Null if Electron finds none in time. */
const protocolPath = () =>
  nullOnTimeout(
    HANDLER_TIMEOUT,
    async () => (await app.getApplicationInfoForProtocol(LAUNCH_URL)).path,
  )
    .then((path) => path || null)
    .catch(() => null)

function shortcutTarget(): string | null {
  try {
    return shell.readShortcutLink(join(app.getPath('appData'), OLD_SHORTCUT)).target
  } catch {
    // `readShortcutLink` throws if the shortcut can't be read, for example because it doesn't
    // exist. That counts as having no target.
    return null
  }
}

/** Sets up launching the drawing application with the user's OA login, and installing it. */
export function setUpDrawing({ config, session, sendToMain }: DrawingDeps) {
  const log = openLog()

  async function requestTicket(challenge: string): Promise<TicketResult> {
    const { ok, data, error } = await session.api.requestMain({
      method: 'POST',
      path: '/api/pixora/launch-ticket',
      body: { code_challenge: challenge },
    })
    const ticket = str(obj(data)?.ticket)
    const expiresIn = wholeNumber(obj(data)?.expires_in)
    // A ticket is accepted only together with its lifetime. If the request succeeded but one of
    // the two can't be read, the result is still a failure, with the fallback text when `error` is
    // null.
    return ok && ticket !== null && expiresIn !== null
      ? { ok, ticket, expiresIn }
      : { ok: false, message: error ?? MSG_FALLBACK }
  }

  async function openProtocol(url: string): Promise<boolean> {
    // `openExternal` also opens URLs of other schemes, so the pattern is checked first.
    if (!PROTOCOL_RE.test(url)) return false
    try {
      await shell.openExternal(url)
      // The system has accepted the URL. This doesn't show that the application has connected to
      // the pipe.
      return true
    } catch {
      log('Pixora 澜图工坊协议地址打开失败')
      return false
    }
  }

  const launcher = createLaunchController({
    detect: () =>
      detectPixora({
        regQuery: () => regQuery(PIXORA_KEY),
        protocolPath,
        protocolCommand: () => regQuery(PIXORA_COMMAND_KEY, '/ve'),
        shortcutTarget,
        isFile,
        log,
      }),
    // 16 random bytes give 32 lowercase hex digits. `pipeName` throws on a nonce in upper case or
    // with 31 digits.
    newNonce: () => randomBytes(16).toString('hex'),
    // Each launch gets its own listener, because the session closes it as soon as an application
    // has claimed the pipe or the session has ended.
    startPipe: (nonce, isSameLogin) =>
      startPipeSession(nonce, {
        listener: createNetPipeListener(),
        timers: systemTimers,
        sessionStill: isSameLogin,
        requestTicket,
        log,
      }),
    spawnExe: (path, args) => spawnExe(path, args, log),
    openProtocol,
    watchLogin: session.watchLogin,
    now: Date.now,
    log,
  })

  const installer = createPixoraInstaller({
    site: { base: config.pixora_base_url, get: siteGet },
    folder: join(app.getPath('temp'), DOWNLOAD_FOLDER),
    // The variable is normally unset outside Windows. The empty string then makes `install` fail
    // with a message, before a path is built from it.
    localAppData: () => process.env.LOCALAPPDATA ?? '',
    onProgress: (progress) => sendToMain(EVENTS.pixoraProgress, progress),
    launchExe: launcher.launchExe,
    sleep,
    log,
  })

  return Object.freeze({ launch: launcher.launch, ...installer })
}

export type Drawing = ReturnType<typeof setUpDrawing>
