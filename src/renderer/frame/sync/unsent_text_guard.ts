import { registerLeaveGuard, unsentTexts } from '../../base/leave_guards'
import { confirmLeaving } from '../../kit/dialogs/leave_form'

/** Asks before half-written words, in this window or in the assistant's own one, go with the login. */
export const guardUnsentText = () =>
  registerLeaveGuard(async () => {
    const isWrittenBeside = await mv.aiWindowWritten().catch(() => false)
    const left = [...unsentTexts(), ...(isWrittenBeside ? ['助手单独窗口里没写完的内容'] : [])]
    return (
      left.length === 0 ||
      confirmLeaving({ text: `这些还没发出去，离开后不会保留：${left.join('、')}。` })
    )
  })
