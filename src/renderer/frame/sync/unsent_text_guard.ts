import { registerLeaveGuard, unsentTexts } from '../../base/leave_guards'
import { confirmLeaving } from '../../kit/dialogs/leave_form'

/**
 * Makes `mayLeave` ask before unsent text is lost, for example through a logout or an update.
 * Includes the text in the assistant window.
 */
export const guardUnsentText = () =>
  registerLeaveGuard(async () => {
    const hasTextInAssistant = await mv.aiWindowWritten().catch(() => false)
    const unsent = [...unsentTexts(), ...(hasTextInAssistant ? ['助手单独窗口里没写完的内容'] : [])]
    return (
      unsent.length === 0 ||
      confirmLeaving({ text: `这些还没发出去，离开后不会保留：${unsent.join('、')}。` })
    )
  })
