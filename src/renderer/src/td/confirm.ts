import { h, render } from 'vue'
import confirm_dialog, { type Question } from './confirm_dialog.vue'

export type { Question }

/** Asks, and answers true once the person said yes and the work, if any, is done. */
export function confirm(question: Question): Promise<boolean> {
  const place = document.createElement('div')
  document.body.append(place)
  return new Promise((resolve) => {
    const onGone = () => {
      render(null, place)
      place.remove()
    }
    render(h(confirm_dialog, { question, onAnswer: resolve, onGone }), place)
  })
}
