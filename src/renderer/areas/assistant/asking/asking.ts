/** The composer, and what the user can do with questions: send, repeat, edit or replace them. */
import { computed, reactive, shallowReactive } from 'vue'
import { AI_V2_DEFAULT_TIER } from '../../../../core/ai_events'
import type { AiV2Tier } from '../../../../core/ai_events'
import type { V2Answer } from '../answer/ai_answer'
import { questionItem } from './chat_items'
import type { AnswerItem } from './chat_items'
import { createLiveAnswer } from './live_answer'
import type { Asked, LiveAnswerDeps } from './live_answer'
import type { Subject } from './subject'

const askedFor = ({ question, about, scope }: AnswerItem): Asked => ({ question, about, scope })

export interface AskingDeps extends LiveAnswerDeps {
  readonly expert: { key: string | null }
  readonly subject: Pick<Subject, 'withPrefix' | 'input' | 'clear'>
  /** Describes the data that the next answer covers. */
  readonly scope: () => string
}

export function createAsking(deps: AskingDeps) {
  const { conversation, expert, subject, scope, now } = deps
  const state = shallowReactive({
    content: '',
    tier: AI_V2_DEFAULT_TIER as AiV2Tier,
    /** Key of the question that is being edited. Sending replaces it and all items below it. */
    editing: null as number | null,
    /** Counts texts put into the composer, which takes the keyboard focus each time. */
    insertions: 0,
  })
  const liveAnswer = createLiveAnswer(deps)

  const canAsk = computed(() => !conversation.readOnly && conversation.state.live === null)
  const canSend = computed(
    () => canAsk.value && conversation.chosen === null && state.content.trim() !== '',
  )

  function ask(asked: Asked) {
    state.editing = null
    conversation.append(questionItem(asked.question, new Date(now()).toISOString()))
    void liveAnswer.ask(asked, state.tier)
  }

  /** Returns whether the question was accepted. */
  function send(typed: string): boolean {
    if (typed.trim() === '' || !canAsk.value) return false
    ask({ question: subject.withPrefix(typed.trim()), about: subject.input(), scope: scope() })
    return true
  }

  let inserted = { typed: '', content: '' }
  /**
   * Puts a text into the composer, below what the user has typed. The text of an earlier call is
   * replaced, unless the user has edited the composer since.
   */
  function putIntoComposer(text: string) {
    const typed = state.content === inserted.content ? inserted.typed : state.content.trim()
    state.content = [typed, text].filter(Boolean).join('\n')
    inserted = { typed, content: state.content }
    state.insertions += 1
  }

  /** Begins a new conversation with an empty composer. Returns false if that isn't possible now. */
  function beginAnew(): boolean {
    if (!conversation.begin()) return false
    Object.assign(state, { content: '', editing: null })
    subject.clear()
    return true
  }

  return reactive({
    state,
    canAsk,
    canSend,
    send,
    /** Sends the text in the composer. Replaces the question that is being edited, if any. */
    sendInput() {
      if (!canSend.value) return
      if (state.editing !== null) conversation.cutFrom(state.editing)
      if (send(state.content)) state.content = ''
    },
    receive: liveAnswer.receive,
    stop: liveAnswer.stop,
    leave: liveAnswer.leave,
    reask() {
      const last = conversation.state.items.at(-1)
      if (!canAsk.value || last?.kind !== 'answer' || last.question === '') return
      conversation.cutFrom(last.key)
      void liveAnswer.ask(askedFor(last), state.tier)
    },
    /**
     * Asks the question of a failed answer again, at the end of the conversation. If that was
     * deleted, begins a new one.
     */
    retry(answer: V2Answer) {
      const failed = conversation.itemOf(answer)
      if (!canAsk.value || !failed) return
      if (conversation.state.isGone) conversation.begin()
      ask(askedFor(failed))
    },
    editLast() {
      const question = conversation.lastQuestion
      if (!canAsk.value || !question) return
      state.editing = question.key
      putIntoComposer(question.text)
    },
    beginAnew,
    /**
     * Begins a new conversation. If the old one was deleted, the question that failed there is put
     * into the composer, unless something else has been typed.
     */
    begin(): boolean {
      if (!conversation.state.isGone) return beginAnew()
      const refused = conversation.lastQuestion?.text ?? ''
      if (!conversation.begin()) return false
      if (state.content.trim() === '') putIntoComposer(refused)
      return true
    },
    useQuick: ({ question }: { question: string }) =>
      void (canAsk.value && putIntoComposer(question)),
    /** Chooses an expert, which begins a new conversation. The text in the composer is kept. */
    choose(key: string) {
      if (!canAsk.value) return
      const { content } = state
      expert.key = key || null
      beginAnew()
      state.content = content
    },
  })
}
export type Asking = ReturnType<typeof createAsking>
