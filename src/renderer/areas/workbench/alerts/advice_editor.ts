/** Edits the AI advice on a kind of reminder. A draft is kept even if the client is closed. */
import { computed, reactive } from 'vue'
import { formatTime } from '../../../../core/tools/days'
import type { ScreenDeps } from '../../../base/model_kit/screen_deps'
import { isReadOnly } from '../../../base/roles'
import type { Question } from '../../../kit/dialogs/confirm'
import type { AdviceStore } from './advice_store'

const ADVICE_MAX = 2000

const LOSING: Question = Object.freeze({
  title: '放弃没保存的建议？',
  text: '关掉以后，刚才填写的建议不会保留。',
  yes: '放弃',
  no: '继续填写',
  danger: true,
})

export interface AdviceEditorDeps extends Pick<ScreenDeps, 'person' | 'toast'> {
  readonly saved: AdviceStore
  readonly drafts: AdviceStore
  readonly confirm: (question: Question) => Promise<boolean>
}

export function createAdviceEditor({ saved, drafts, person, toast, confirm }: AdviceEditorDeps) {
  const savedText = () => saved.find(state.key)?.text ?? ''

  const state = reactive({
    key: '',
    text: '',
    readOnly: computed((): boolean => isReadOnly(person())),
    isUnsaved: computed((): boolean => state.text.trim() !== savedText()),
    /** Why the text can't be saved; null if it can. */
    disabledReason: computed((): string | null => {
      if (state.readOnly) return '当前是只读视角，不能保存建议'
      // A text that is too long is refused, not cut off: its end could be lost unnoticed.
      const over = state.text.trim().length - ADVICE_MAX
      if (over > 0) return `最多 ${ADVICE_MAX} 字，删掉 ${over} 字再保存`
      return null
    }),
    note: computed((): string => {
      if (state.disabledReason) return state.disabledReason
      if (state.isUnsaved) return '有未保存的改动'
      const entry = saved.find(state.key)
      return entry ? `已保存 ${formatTime(entry.at)}` : '还没回填建议'
    }),
  })

  return Object.freeze({
    state,
    start(key: string) {
      state.key = key
      state.text = (state.readOnly ? null : drafts.find(key)?.text) ?? savedText()
    },
    write(text: string) {
      state.text = text
      drafts.write(state.key, state.isUnsaved ? text : '')
    },
    save() {
      if (state.disabledReason) return
      const text = state.text.trim()
      if (!saved.write(state.key, text)) return toast.error('本机存不下建议，请先复制保存')
      drafts.write(state.key, '')
      toast.success(text ? '建议已保存在本机' : '已清空这类提醒的建议')
    },
    /** Asks before unsaved text is discarded. Returns false if the user wants to stay. */
    async leave(): Promise<boolean> {
      if (state.readOnly || !state.isUnsaved) return true
      if (!(await confirm(LOSING))) return false
      drafts.write(state.key, '')
      return true
    },
  })
}
