import { release, version as systemVersion } from 'node:os'
import type { Handlers } from '../shared/channels'
import type { AppInfo } from '../shared/records'
import type { Assistant } from './assistant/assistant'
import { createFileSaver } from './base/saved_files'
import { warn } from './base/warn'
import type { AppConfig } from './config/config'
import type { Drawing } from './drawing_app/electron_drawing'
import type { Session } from './login/session'
import { openDefaultApps } from './preferences/default_apps'
import type { Preferences } from './preferences/electron_preferences'
import type { LoginItem } from './preferences/login_item'
import type { Reminders } from './reminders/reminders'
import { refused, requestWithViewRefresh } from './service/api_client'
import { createLinkOpener } from './service/open_link'
import { createOrderSender } from './service/order_sender'
import type { Updater } from './updates/updater'
import { voiceManual } from './voice/voice_decision'
import { sampleFiles, sampleVoice } from './voice/voice_samples'
import type { Windows } from './windows/windows'

export interface HandlerDeps {
  readonly config: AppConfig
  readonly loginItem: LoginItem
  readonly updater: Updater
  readonly version: string
  readonly session: Session
  readonly windows: Windows
  readonly preferences: Preferences
  readonly reminders: Reminders
  readonly assistant: Assistant
  readonly drawing: Drawing
  /** The folder with the voice samples that are installed with the client. */
  readonly samplesFolder: string
  /** The path of the person's downloads folder. */
  readonly downloads: () => string
  /** Opens a URL in the system's program for it, such as the default browser. */
  readonly openExternal: (url: string) => Promise<void>
}

const appInfoOf = (config: AppConfig, version: string, autoLaunch: boolean): AppInfo => ({
  version,
  osVersion: `${systemVersion()} ${release()}`,
  apiVersion: config.api_version,
  autoLaunch,
  baseUrl: config.api_base_url,
  linkHosts: config.link_allowed_hosts,
  orderUpload: config.order_upload,
  aiV2Enabled: config.ai_v2_enabled,
})

/** One handler per page request. `shared/channels.ts` lists the windows that may send it. */
export function createHandlers({ session, windows, ...deps }: HandlerDeps): Handlers {
  const { assistant, config, drawing, loginItem, openExternal, reminders, updater, version } = deps
  const { local, popupVoice, quiet, settingsReset } = deps.preferences
  return {
    api: (request) =>
      request ? requestWithViewRefresh(request, session) : refused(0, '请求格式不对'),
    authState: () => session.state(),
    async login() {
      const result = await session.login()
      if (result.ok) windows.raiseMainWindow()
      return result
    },
    cancelLogin: () => session.cancelLogin(),
    logout: () => session.logout(),
    openLink: createLinkOpener({
      config,
      person: () => session.state().me,
      openExternal,
      now: () => performance.now(),
      openPage: windows.openPage,
    }),
    appInfo: () => appInfoOf(config, version, loginItem.isAutoLaunch()),
    setAutoLaunch: loginItem.setAutoLaunch,
    captureWindow: windows.captureMain,
    saveFile: createFileSaver({ folder: deps.downloads }),
    checkUpdate: () => updater.check(),
    updatePending: updater.pending,
    updateInstall: updater.install,
    aiAsk: assistant.v1.ask,
    aiStop: assistant.v1.stop,
    aiV2Ask: assistant.v2.ask,
    aiV2Stop: assistant.v2.stop,
    aiPopout: (conversation) => conversation !== null && windows.showAiWindow(conversation),
    aiWindowNote: windows.noteAiWindow,
    aiWindowWritten: windows.isAiWindowWritten,
    aiWindowClose: windows.closeAiWindow,
    workNote: windows.noteWork,
    quitAnswer: windows.answerQuit,

    orderUploadSend: createOrderSender({
      config: config.order_upload,
      upload: session.api.uploadMain,
      warn,
    }),

    pollNow: reminders.pollNow,
    popupGet: reminders.popupGet,
    popupView: reminders.popupView,
    popupClose: reminders.popupClose,
    popupState: reminders.popupState,
    popupAct: reminders.popupAct,

    voiceForMessage: (id) => voiceManual(session.api.request, id),
    voiceSample: sampleVoice({
      readLocal: sampleFiles(deps.samplesFolder),
      request: session.api.request,
    }),
    voiceQueueDone: popupVoice.bridge.done,
    popupVoiceGet: popupVoice.state,
    popupVoiceSet: popupVoice.setPrefs,
    popupVoiceAck: popupVoice.ackNotice,
    quietGet: quiet.state,
    quietAct: quiet.act,
    localGet: local.state,
    localSet: local.setPrefs,
    settingsReset,
    pixoraLaunch: drawing.launch,
    pixoraDownload: drawing.download,
    pixoraInstall: drawing.install,
    openDefaultApps: () => openDefaultApps({ platform: process.platform, openExternal }),
  }
}
