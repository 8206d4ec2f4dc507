import { registerLeaveGuard, unsentTexts } from '../../base/leave_guards'
import { confirmLeaving } from '../../kit/dialogs/leave_form'

/**
 * Asks before a logout or a change of view discards unsent text, in this window or in the assistant
 * window.
 */
export const guardUnsentText = () =>
  registerLeaveGuard(async () => {
    const isWrittenBeside = await mv.aiWindowWritten().catch(() => false)
    const left = [...unsentTexts(), ...(isWrittenBeside ? ['助手单独窗口里没写完的内容'] : [])]
    return (
      left.length === 0 ||
      confirmLeaving({ text: `这些还没发出去，离开后不会保留：${left.join('、')}。` })
    )
  })
