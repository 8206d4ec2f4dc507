import { REASON_TEXT } from './voice_audio'
import type { ReasonKey } from './voice_audio'

/** Reports why reminders are not read aloud: each reason once, until speech works again. */
export function createVoiceNotice(onChange: () => void) {
  const reported = new Set<ReasonKey>()
  let pending: ReasonKey | null = null

  return Object.freeze({
    report(key: ReasonKey) {
      if (reported.has(key)) return
      reported.add(key)
      pending = key
      onChange()
    },
    recover() {
      reported.clear()
    },
    current: () => (pending === null ? null : REASON_TEXT[pending]),
    ack() {
      pending = null
    },
    /** Called on logout or a change of person: the next person is notified of each reason, too. */
    reset() {
      reported.clear()
      pending = null
    },
  })
}
