/**
 * The next question as far as it is written, with all that belongs to it: the conversation that it
 * stands in, and what was chosen for it. It outlasts the screen.
 */
import { shallowReactive, watch } from 'vue'
import type { AiV2Tier } from '../../../../core/ai_events'
import { registerWords } from '../../../base/leaving'
import { registerReset } from '../../../base/resets'
import type { Asking } from '../asking/asking'
import type { Conversation } from '../asking/conversation'
import { isAbout, unscoped } from '../asking/subject'
import type { Chosen, Subject } from '../asking/subject'

export interface Written {
  readonly text: string
  readonly tier: AiV2Tier
  readonly chosen: Chosen
  /** Null for a new one. */
  readonly conversation: number | null
  /** Something was asked in it already. */
  readonly isBegun: boolean
}

const kept = shallowReactive({ now: null as Written | null })
/** Left behind in a conversation, until one is back there. A new one begins with an empty box. */
const waiting = new Map<number, Written>()

const hasText = ({ text }: Written) => text.trim() !== ''
registerWords('智能助手里没问完的问题', () => kept.now !== null && hasText(kept.now))
registerReset(() => {
  kept.now = null
  waiting.clear()
})

export interface WrittenDeps {
  readonly conversation: Conversation
  readonly asking: Asking
  readonly subject: Subject
}

export function useWritten({ conversation, asking, subject }: WrittenDeps) {
  const before = kept.now
  const read = (): Written => ({
    text: asking.state.content,
    tier: asking.state.tier,
    chosen: { ...subject.state },
    conversation: conversation.chosen ?? conversation.state.id,
    isBegun: conversation.state.items.length > 0,
  })
  watch(read, (written) => void (kept.now = written), { flush: 'sync' })
  // What was asked in the end, wherever, waits no more.
  watch(
    () => conversation.lastQuestion,
    (question) => {
      for (const [place, { text }] of waiting)
        if (question && text.trim() === unscoped(question.text)) waiting.delete(place)
    },
  )

  function putBack({ text, tier, chosen }: Written) {
    Object.assign(asking.state, { content: text, tier })
    subject.restore(chosen)
  }

  return {
    /** What the screen was left with; null when that was nothing. */
    before: before && (hasText(before) || isAbout(before.chosen)) ? before : null,
    read,
    putBack,
    /** Something else takes the box. */
    leave(written: Written) {
      if (hasText(written) && written.conversation !== null)
        waiting.set(written.conversation, written)
    },
    /** Back in a conversation, with the words that were left there, or with none. */
    takeUp(place: number) {
      const found = waiting.get(place)
      const { content } = asking.state
      if (!found || (content.trim() !== '' && content !== found.text)) return
      waiting.delete(place)
      putBack(found)
    },
  }
}
