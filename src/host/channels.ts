import { release, version as systemVersion } from 'node:os'
import type { Answers } from '../shared/channels'
import type { AppInfo } from '../shared/records'
import type { LoginItem } from './login_item'
import type { DefaultAppsReply } from '../shared/preferences'
import type { VoiceDecision } from '../shared/voice'
import type { Preferences } from './preferences/shell_preferences'
import type { Reminders } from './reminders/shell_reminders'
import { voiceManual } from './reminders/voice_decision'
import { refused, requestWithViewRefresh } from './service/api_client'
import type { AppConfig } from './service/config'
import type { Session } from './service/session'
import type { LinkOpener } from './service/open_link'
import type { Updater } from './updates/updater'
import type { Windows } from './windows/windows'

export interface AnswerDeps {
  readonly config: AppConfig
  readonly loginItem: LoginItem
  readonly updater: Updater
  readonly version: string
  readonly session: Session
  readonly windows: Windows
  readonly openLink: LinkOpener
  readonly preferences: Preferences
  readonly reminders: Reminders
  readonly sampleVoice: (voice: unknown) => Promise<VoiceDecision>
  readonly openDefaultApps: () => Promise<DefaultAppsReply>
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

/** The answer to each request of a page; `shared/channels.ts` says who may send it. */
export function createAnswers({ session, windows, ...deps }: AnswerDeps): Answers {
  const { config, loginItem, reminders, updater, version } = deps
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
    openLink: deps.openLink,
    appInfo: () => appInfoOf(config, version, loginItem.isAutoLaunch()),
    setAutoLaunch: loginItem.setAutoLaunch,
    captureWindow: windows.captureMain,
    checkUpdate: () => updater.check(),
    updatePending: updater.pending,
    updateInstall: updater.install,
    aiPopout: (conversation) => conversation !== null && windows.showAiWindow(conversation),

    pollNow: reminders.pollNow,
    popupGet: reminders.popupGet,
    popupView: reminders.popupView,
    popupClose: reminders.popupClose,
    popupState: reminders.popupState,
    popupAct: reminders.popupAct,

    voiceForMessage: (id) => voiceManual(session.api.request, id),
    voiceSample: deps.sampleVoice,
    voiceQueueDone: popupVoice.bridge.done,
    popupVoiceGet: popupVoice.state,
    popupVoiceSet: popupVoice.setPrefs,
    popupVoiceAck: popupVoice.ackNotice,
    quietGet: quiet.state,
    quietAct: quiet.act,
    localGet: local.state,
    localSet: local.setPrefs,
    settingsReset,
    openDefaultApps: deps.openDefaultApps,
  }
}
