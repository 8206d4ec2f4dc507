/*
 * Joins the models for speech, QQ reminders, focus mode and start-up, and adds what spans them:
 * loading, the reset to defaults and the update actions. `load` reads the settings on this
 * computer, while those of the service are left to the caller through `loads`. A reset reads both
 * groups again.
 */
import { shallowReactive } from 'vue'
import type { Bridge } from '../../../../shared/channels'
import type { SettingsResetResult } from '../../../../shared/preferences'
import type { AppInfo, UpdateReply } from '../../../../shared/records'
import type { ToastKind } from '../../../base/toasts'
import { createFocus } from './focus_model'
import type { FocusDeps } from './focus_model'
import { createQqReminder } from './reminding/qq_reminder_model'
import type { QqReminderDeps } from './reminding/qq_reminder_model'
import { createSpeech } from './reminding/speech_model'
import type { SpeechDeps } from './reminding/speech_model'
import { createStartup } from './startup_model'
import type { StartupDeps } from './startup_model'

export interface PreferencesDeps extends SpeechDeps, QqReminderDeps, FocusDeps, StartupDeps {
  /**
   * An intersection, because each of the extended interfaces narrows `host` to the calls that its
   * own model needs.
   */
  readonly host: SpeechDeps['host'] &
    FocusDeps['host'] &
    StartupDeps['host'] &
    Pick<Bridge, 'appInfo' | 'settingsReset'>
  readonly keepInfo: (info: AppInfo) => void
  readonly updates: {
    readonly check: () => Promise<UpdateReply | null>
    readonly install: () => Promise<void>
    readonly loadPending: () => Promise<void>
  }
}

/**
 * A failure on this computer is named before one on the service: with `ok` and `local` both false,
 * the text is about this computer whatever `server` says.
 */
function resetText({ ok, local, server }: SettingsResetResult): [ToastKind, string] {
  if (!ok)
    return [
      'error',
      local
        ? '服务端的提醒设置没恢复，请稍后再试'
        : '恢复默认没完成：本机有一项设置没存上，请稍后再试',
    ]
  return server === 'unavailable'
    ? ['info', '本机偏好已恢复；提醒设置的这项功能还没开通']
    : ['success', '已恢复默认偏好']
}

/** The 偏好设置 screen: reminders, speech, focus mode, start-up and updates. */
export function createPreferences(deps: PreferencesDeps) {
  const { host, updates, keepInfo, readOnly, toast } = deps
  const speech = createSpeech(deps)
  const qq = createQqReminder(deps)
  const focus = createFocus(deps)
  const startup = createStartup(deps)
  const state = shallowReactive({ resetting: false, update: null as UpdateReply | null })

  /** The settings that the service stores. All others are stored on this computer. */
  const loads = [speech.offer, qq.mine]
  const loadLocal = () => Promise.all([speech.loadPopup(), focus.load(), startup.load()])

  return Object.freeze({
    state,
    speech,
    qq,
    focus,
    startup,
    loads,

    /**
     * Loads the settings that are stored on this computer, and whether an update is ready to
     * install.
     */
    async load() {
      // Awaited before the rest, so if this call fails, the other settings are not read.
      const info = await host.appInfo()
      keepInfo(info)
      startup.state.autoLaunch = info.autoLaunch
      await Promise.all([loadLocal(), updates.loadPending()])
    },

    async reset() {
      if (readOnly() || state.resetting) return
      // Set before the first wait, so that a second press in the meantime returns at once.
      state.resetting = true
      const result = await host.settingsReset()
      // Runs after a failed reset, too, as a part of it may have gone through. The toast waits for
      // this, so the screen is up to date when it appears.
      await Promise.all([loadLocal(), ...loads.map((each) => each.load())])
      state.resetting = false
      const [kind, text] = resetText(result)
      toast(text, kind)
    },

    async checkUpdate() {
      if (readOnly()) return
      // Removes the earlier reply, so that it isn't taken for the result of the running check.
      state.update = null
      state.update = await updates.check()
    },

    async installUpdate() {
      if (readOnly()) return
      state.update = null
      await updates.install()
    },
  })
}

export type Preferences = ReturnType<typeof createPreferences>
