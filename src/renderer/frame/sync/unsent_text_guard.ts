import { registerLeaveGuard, unsentTexts } from '../../base/leave_guards'
import { confirmLeaving } from '../../kit/dialogs/leave_form'

async function askToLeave() {
  const hasTextInAssistant = await mv.aiWindowWritten().catch(() => false)
  const unsent = [...unsentTexts(), ...(hasTextInAssistant ? ['助手单独窗口里没写完的内容'] : [])]
  return (
    unsent.length === 0 ||
    confirmLeaving({
      text: `这些还没发出去，离开后不会保留：${unsent.join('、')}。`,
      // A form that was being saved can be saved by now.
      over: () => !hasTextInAssistant && unsentTexts().length === 0,
    })
  )
}

/**
 * Asks before unsent text is lost, for example by logging out, updating or quitting the client.
 * Includes the text in the assistant window.
 */
export const guardUnsentText = () => registerLeaveGuard(askToLeave, () => unsentTexts().length > 0)
