import { reactive } from 'vue'
import { registerReset } from '../../../base/resets'

/** What another screen hands to the assistant's, which takes it when it opens. */
export const assistantBridge = reactive({ pendingQuestion: null as string | null })

registerReset(() => void (assistantBridge.pendingQuestion = null))
