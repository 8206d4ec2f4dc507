import { reactive } from 'vue'
import { registerReset } from '../../../base/resets'

const NOTHING = { pendingQuestion: null, title: '' }

export const assistantBridge = reactive({
  ...NOTHING,
  /** What another screen hands to the assistant's, which takes it when it opens. */
  pendingQuestion: null as string | null,
  /** Of the conversation that is open. */
  title: '',
})

registerReset(() => void Object.assign(assistantBridge, NOTHING))
