import { h, render, shallowReactive } from 'vue'
import { registerReset } from '../../base/resets'
import { saveFocus } from '../interaction/restore_focus'
import confirm_dialog, { type Question } from './confirm_dialog.vue'

export type { Question }

/** Functions that close the open confirm dialogs. */
const openQuestions = shallowReactive(new Set<() => void>())

// The next person must not answer the questions of the previous one.
registerReset(() => openQuestions.forEach((close) => close()))

/** Whether a confirm dialog is open. */
export const isConfirmOpen = () => openQuestions.size > 0

/**
 * Opens a confirm dialog. Resolves to true when the user has confirmed and `run`, if given, has
 * succeeded; to false when they cancel.
 *
 *     if (await confirm({ title: '删除这个计划？', yes: '删除', run })) reload()
 */
export function confirm(question: Question): Promise<boolean> {
  const container = document.createElement('div')
  document.body.append(container)
  // `el-dialog` can't restore the focus to a button that is disabled while its action runs.
  const restoreFocus = saveFocus()
  return new Promise((resolve) => {
    /**
     * Called with the answer. The dialog counts as closed from now on, although it is still fading
     * out: the caller may navigate.
     */
    const onAnswer = (yes: boolean) => {
      openQuestions.delete(close)
      resolve(yes)
    }
    const close = () => {
      onAnswer(false)
      render(null, container)
      container.remove()
      void restoreFocus()
    }
    openQuestions.add(close)
    render(h(confirm_dialog, { question, onAnswer, onGone: close }), container)
  })
}
