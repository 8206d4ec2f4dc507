import type { Timers } from '../../core/tools/timers'
import { EVENTS } from '../../shared/channels'
import type { SendEvent } from '../../shared/channels'
import { parseVoicePrefs } from '../../shared/voice'
import type { PopupVoicePrefs, PopupVoiceState } from '../../shared/voice'
import { createPersonFile } from '../base/person_file'
import { personNo } from '../base/person_session'
import type { PersonSession } from '../base/person_session'
import type { TextFile } from '../base/text_file'
import type { Request } from '../service/api_client'
import { voiceFetcher } from './voice_fetch'
import { createVoiceNotice } from './voice_notice'
import { createPlayBridge } from './voice_play'
import { createPopupVoiceQueue } from './voice_queue'
import { createScreenLock } from './voice_screen_lock'
import type { LockEvents } from './voice_screen_lock'

const DEFAULT_PREFS: PopupVoicePrefs = Object.freeze({ enabled: true, volume: 80 })

export interface VoiceSession extends PersonSession {
  readonly api: { readonly request: Request }
}

export interface PopupVoiceDeps {
  readonly file: TextFile
  readonly timers: Timers
  readonly screen: LockEvents
  readonly sendToMain: SendEvent
  /** Called when the screen is locked or unlocked, after the voice queue has handled it. */
  readonly onLockChange: () => void
  readonly warn: (text: string) => void
}

/** Reads new reminders aloud: the main process fetches the sound, the main window plays it. */
export function createPopupVoice(
  session: VoiceSession,
  { file, timers, screen, sendToMain, onLockChange, warn }: PopupVoiceDeps,
) {
  const stored = createPersonFile(file, parseVoicePrefs, DEFAULT_PREFS)
  const prefs = () => stored.get(personNo(session))
  const lock = createScreenLock(screen)
  const notice = createVoiceNotice(() => sendToMain(EVENTS.popupVoiceNotice, null))
  const bridge = createPlayBridge({
    sendPlay: (message) => sendToMain(EVENTS.voiceQueuePlay, message),
    sendStop: (message) => sendToMain(EVENTS.voiceQueueStop, message),
    timers,
  })
  const queue = createPopupVoiceQueue({
    fetch: voiceFetcher(session.api.request),
    play: bridge.play,
    stop: bridge.stop,
    prefs,
    locked: lock.locked,
    onReason: notice.report,
    onRecover: notice.recover,
    warn,
  })
  lock.onChange((locked) => {
    queue.lockChanged(locked)
    onLockChange()
  })

  const state = (): PopupVoiceState => ({ ...prefs(), notice: notice.current() })

  return Object.freeze({
    queue: Object.freeze({
      ...queue,
      /** Clears the sounds and notices of the previous person. */
      reset() {
        queue.reset()
        notice.reset()
      },
    }),
    bridge,
    locked: lock.locked,
    /** The signed-in person's name, used to address them. Empty while it is unknown. */
    name: () => session.state().me?.name ?? '',
    state,
    /** Saves the settings. Returns null if they are invalid or could not be saved. */
    async setPrefs(next: PopupVoicePrefs | null): Promise<PopupVoiceState | null> {
      return (await stored.update(personNo(session), () => next)) ? state() : null
    },
    reset: () => stored.update(personNo(session), () => DEFAULT_PREFS),
    ackNotice: notice.ack,
  })
}
