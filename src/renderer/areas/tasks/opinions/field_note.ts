import { shallowReactive } from 'vue'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { samePerson } from '../../../base/same_person'
import { FIELD_NOTE_MAX } from '../../dashboard_data/shared/field_note_api'

/** What is being written, and what became of it. */
export const emptyFieldNote = () =>
  shallowReactive({ text: '', company: '', busy: false, notice: '' })

export interface FieldNoteDeps extends Pick<ScreenDeps, 'toast' | 'who'> {
  /** Answers why it wasn't taken, or null. */
  readonly send: (text: string, company: string) => Promise<string | null>
  /** The company in view. */
  readonly company: () => string
  /** Stands before what is written, and counts with it. */
  readonly prefix?: () => string
  /** Stands below the field once it is sent. */
  readonly sent?: string
  /** For a screen that finds it again when it is opened the next time. */
  readonly note?: ReturnType<typeof emptyFieldNote>
}

/** A sentence from the field, for those who judge later whether the work has helped. */
export function createFieldNote({
  send,
  company,
  prefix = () => '',
  sent = '现场反馈已提交，分析系统效果复盘能看到',
  note: state = emptyFieldNote(),
  toast,
  who,
}: FieldNoteDeps) {
  // What became of the last one was read then, or told in a toast.
  state.notice = ''

  /** What is being written stays with the company that was in view when it was begun. */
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
    const failure = await send(prefix() + text, about())
    state.busy = false
    if (!isSame()) return void (state.text = '')
    if (failure) {
      state.notice = failure
      toast.error(failure)
    } else {
      // What was typed on meanwhile isn't sent yet.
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
    /** How many characters may be written. */
    room: () => Math.max(0, FIELD_NOTE_MAX - prefix().length),
  })
}
export type FieldNote = ReturnType<typeof createFieldNote>
