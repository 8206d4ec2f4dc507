/*
 * Builds the signed-in person's settings and the popup voice on one session, and returns them with
 * a function that resets them together. Each part has a file of its own, and all use the same
 * timers and clock. What happens outside, such as speaking or sending to the main window, is left
 * to the hooks of the caller.
 */
import { powerMonitor } from 'electron'
import { withinSpeakHours } from '../../core/local_behavior'
import { systemTimers } from '../../core/tools/timers'
import { notificationIdentity } from '../../core/view_as'
import { userFile } from '../base/client_files'
import { createWholeFile } from '../base/whole_file'
import type { Session } from '../login/session'
import { createPopupVoice } from '../voice/voice_popup'
import type { PopupVoiceDeps } from '../voice/voice_popup'
import { createLocalBehavior } from './local_behavior'
import { createQuietMode } from './quiet_focus'
import { createSettingsReset } from './settings_reset'

export interface PreferencesHooks extends Pick<PopupVoiceDeps, 'sendToMain' | 'warn'> {
  readonly onFocusChange: () => void
  /** A focus is over, and this is a time to speak. */
  readonly speakSummary: () => void
  readonly onLockChange: () => void
}

/** What the signed-in person keeps on this computer, and the voice that follows it. */
export function openPreferences(session: Session, hooks: PreferencesHooks) {
  const means = { timers: systemTimers, now: Date.now }
  const file = (name: string) => createWholeFile(userFile(name))

  const local = createLocalBehavior(session, { ...means, file: file('local_behavior.json') })
  const quiet = createQuietMode(
    session,
    hooks.onFocusChange,
    () => {
      // The hours are read at the time of the call, so a change made during the focus counts.
      // Outside them the hook isn't called.
      if (withinSpeakHours(local.prefs(), Date.now())) hooks.speakSummary()
    },
    { ...means, file: file('quiet_focus.json') },
  )
  const popupVoice = createPopupVoice(session, hooks.onLockChange, {
    ...means,
    file: file('popup_voice_prefs.json'),
    screen: {
      // The listeners stay for the life of the process, so this should be opened once only.
      onLock: (hear) => void powerMonitor.on('lock-screen', hear),
      onUnlock: (hear) => void powerMonitor.on('unlock-screen', hear),
    },
    sendToMain: hooks.sendToMain,
    warn: hooks.warn,
  })
  const settingsReset = createSettingsReset({
    // Read anew at each call: the reset asks before and after its request, and leaves the local
    // settings alone if the answers differ.
    identity: () => notificationIdentity(session.state().me),
    loggedIn: () => session.state().loggedIn,
    // Resets only what the service stores. The functions below do the same for the files on this
    // computer.
    request: () => session.api.request({ method: 'POST', path: '/api/voice/preference/reset' }),
    resetPopupVoice: popupVoice.reset,
    resetQuiet: quiet.reset,
    resetLocalBehavior: local.reset,
  })
  return Object.freeze({ local, quiet, popupVoice, settingsReset })
}

export type Preferences = ReturnType<typeof openPreferences>
