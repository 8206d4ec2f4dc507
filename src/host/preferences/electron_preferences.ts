/*
 * Builds the settings that belong to the signed-in person from one session, and gives each part
 * its own file in the user folder. All parts use the same system timers and clock. The reset is
 * created last, because it combines the reset functions of the other parts with a request to the
 * service.
 */
import { powerMonitor } from 'electron'
import { systemTimers } from '../../core/tools/timers'
import { notificationIdentity } from '../../core/view_as'
import { userFile } from '../base/client_files'
import { createTextFile } from '../base/text_file'
import type { Session } from '../login/session'
import { createPopupVoice } from '../voice/voice_popup'
import type { PopupVoiceDeps } from '../voice/voice_popup'
import { createLocalBehavior } from './local_behavior'
import { createQuietMode } from './quiet_focus'
import { createSettingsReset } from './settings_reset'

export type PreferencesDeps = Pick<PopupVoiceDeps, 'sendToMain' | 'onLockChange' | 'warn'>

/** Sets up the signed-in person's settings on this computer, and the voice for reminders. */
export function setUpPreferences(session: Session, voiceDeps: PreferencesDeps) {
  const deps = { timers: systemTimers, now: Date.now }
  const file = (name: string) => createTextFile(userFile(name))

  const local = createLocalBehavior(session, { ...deps, file: file('local_behavior.json') })
  const quiet = createQuietMode(session, { ...deps, file: file('quiet_focus.json') })
  const popupVoice = createPopupVoice(session, {
    ...deps,
    ...voiceDeps,
    file: file('popup_voice_prefs.json'),
    screen: {
      // `on` returns the monitor itself, which `void` discards. The listeners are never removed,
      // so this setup should run once per process.
      onLock: (listener) => void powerMonitor.on('lock-screen', listener),
      onUnlock: (listener) => void powerMonitor.on('unlock-screen', listener),
    },
  })
  const settingsReset = createSettingsReset({
    // Functions, because the reset compares the identity before and after its request and needs
    // the current value both times.
    identity: () => notificationIdentity(session.state().me),
    loggedIn: () => session.state().loggedIn,
    request: () => session.api.request({ method: 'POST', path: '/api/voice/preference/reset' }),
    resetPopupVoice: popupVoice.reset,
    resetQuiet: quiet.reset,
    resetLocalBehavior: local.reset,
  })
  return Object.freeze({ local, quiet, popupVoice, settingsReset })
}

export type Preferences = ReturnType<typeof setUpPreferences>
