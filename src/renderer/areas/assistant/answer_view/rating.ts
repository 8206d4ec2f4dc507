/*
 * Tracks one rating from choice to acceptance: `pick` sends a positive rating at once but only
 * opens the comment field for a negative one, which `submitDown` then sends.
 */
import { reactive } from 'vue'
import type { Rating } from './answer_actions'

/** Rates an answer, at most once. A negative rating can have a comment. */
export function createRating(rate: (rating: Rating, note: string | null) => Promise<boolean>) {
  const state = reactive({ isSent: false, isBusy: false, asksWhy: false, note: '' })

  async function send(rating: Rating, note: string | null) {
    if (state.isSent || state.isBusy) return
    state.isBusy = true
    // A rejected promise counts as not accepted, so the rating can be sent again.
    state.isSent = await rate(rating, note).catch(() => false)
    state.isBusy = false
    if (state.isSent) state.asksWhy = false
  }

  return {
    state,
    async pick(rating: Rating) {
      if (rating === 'up') await send('up', null)
      else state.asksWhy = !state.isSent && !state.isBusy
    },
    submitDown: () => send('down', state.note.trim() || null),
  }
}
