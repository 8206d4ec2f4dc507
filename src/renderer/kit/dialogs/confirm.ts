import { h, render, shallowReactive } from 'vue'
import { registerReset } from '../../base/resets'
import { saveFocus } from '../interaction/restore_focus'
import confirm_dialog, { type Question } from './confirm_dialog.vue'

export type { Question }

/** How each question that still stands is taken away. */
const standing = shallowReactive(new Set<() => void>())

/** What one person was asked, the next one doesn't answer. */
registerReset(() => standing.forEach((takeAway) => takeAway()))

/** Whether somebody stands before a question. */
export const isAsked = () => standing.size > 0

/** Asks, and answers true once the person said yes and the work, if any, is done. */
export function confirm(question: Question): Promise<boolean> {
  const place = document.createElement('div')
  document.body.append(place)
  // Whatever asked is often busy and off meanwhile, and then the dialog itself can't go back to it.
  const restoreFocus = saveFocus()
  return new Promise((resolve) => {
    /** It no longer stands while it fades: what follows may lead away by then. */
    const onAnswer = (yes: boolean) => {
      standing.delete(takeAway)
      resolve(yes)
    }
    const takeAway = () => {
      onAnswer(false)
      render(null, place)
      place.remove()
      void restoreFocus()
    }
    standing.add(takeAway)
    render(h(confirm_dialog, { question, onAnswer, onGone: takeAway }), place)
  })
}
