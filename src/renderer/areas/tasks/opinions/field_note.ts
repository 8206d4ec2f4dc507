import { shallowReactive } from 'vue'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { samePerson } from '../../../base/same_person'
import { FIELD_NOTE_MAX } from '../../dashboard_data/shared/field_note_api'

/** An empty draft of a field note; `notice` is the message after an attempt to send it. */
export const emptyFieldNote = () =>
  shallowReactive({ text: '', company: '', busy: false, notice: '' })

export interface FieldNoteDeps extends Pick<ScreenDeps, 'toast' | 'who'> {
  /** Resolves to an error message, or null after a success. */
  readonly send: (text: string, company: string) => Promise<string | null>
  /** The company that a new note is about. */
  readonly company: () => string
  /** Sent in front of the text, and counted towards its maximum length. */
  readonly prefix?: () => string
  /** Message shown after a note was sent. */
  readonly sent?: string
  /** A draft that outlives the form; by default, each form starts empty. */
  readonly note?: ReturnType<typeof emptyFieldNote>
}

/** Form for a field note (现场反馈), such as a delay that a supplier has announced. */
export function createFieldNote({
  send,
  company,
  prefix = () => '',
  sent = '现场反馈已提交，分析系统效果复盘能看到',
  note: state = emptyFieldNote(),
  toast,
  who,
}: FieldNoteDeps) {
  // A kept draft can still have the message about the previous note.
  state.notice = ''
  /** The text of the toast about the last failure; empty if there was none. */
  let reported = ''

  /** The company that the note is about. It stays the same once the user has begun to write. */
  const about = () => (state.text.trim() ? state.company : company())

  function write(text: string) {
    Object.assign(state, { company: about(), text, notice: '' })
  }

  async function submit() {
    const text = state.text.trim()
    if (state.busy) return
    if (text === '') return void (state.notice = '先写一句现场情况')
    const isSame = samePerson(who)
    Object.assign(state, { busy: true, notice: '' })
    if (reported) toast.closeError(reported)
    const failure = await send(prefix() + text, about())
    reported = failure ?? ''
    state.busy = false
    if (!isSame()) return void (state.text = '')
    if (failure) {
      state.notice = failure
      toast.error(failure)
    } else {
      // Text typed during the request hasn't been sent yet and is kept.
      if (state.text.trim() === text) state.text = ''
      state.notice = sent
      toast.success('现场反馈已提交')
    }
  }

  return Object.freeze({
    state,
    about,
    write,
    submit,
    /** The maximum length of the text, in characters. */
    maxLength: () => Math.max(0, FIELD_NOTE_MAX - prefix().length),
  })
}
export type FieldNote = ReturnType<typeof createFieldNote>
