import { reactive } from 'vue'
import { registerReset } from '../../../base/resets'

const NOTHING = { pendingQuestion: null, typed: '' }

export const assistantBridge = reactive({
  ...NOTHING,
  /** What another screen hands to the assistant's, which takes it when it opens. */
  pendingQuestion: null as string | null,
  /** A question that somebody left half written. */
  typed: '',
})

registerReset(() => void Object.assign(assistantBridge, NOTHING))
