import { reactive } from 'vue'
import { registerReset } from '../../../base/resets'

const NOTHING = { pendingQuestion: null, title: '' }

export const assistantBridge = reactive({
  ...NOTHING,
  /** A question from another screen. It is sent when the assistant's screen opens. */
  pendingQuestion: null as string | null,
  /** Title of the open conversation. */
  title: '',
})

registerReset(() => void Object.assign(assistantBridge, NOTHING))
