import { onScopeDispose, watch, watchEffect } from 'vue'
import { store } from '../../../base/store'
import { takeAiTask } from '../../tasks/shared/ask_ai'
import type { Asking } from '../asking/asking'
import type { Conversation } from '../asking/conversation'
import type { Subject } from '../asking/subject'
import type { ConversationList } from '../conversations/conversation_list'
import { assistantBridge } from '../shared/assistant_bridge'
import { useQuestionDraft } from './question_draft'
import type { QuestionDraft } from './question_draft'

export interface ArrivalDeps {
  readonly conversation: Conversation
  readonly asking: Asking
  readonly subject: Subject
  readonly list: Pick<ConversationList, 'all' | 'newest' | 'newestWith'> & {
    readonly rows: Pick<ConversationList['rows'], 'load'>
  }
  /** Whether questions about tasks are open to this person. */
  readonly mayAskAboutTasks: () => boolean
  /** Asks before words go that can wait nowhere. */
  readonly mayDropWords: () => Promise<boolean>
}

/**
 * What other screens and windows hand to the assistant: a conversation, a question, a task, a link of
 * the analysis site. Each is taken once. Without any, people go on with what they were writing, or
 * else with the newest conversation.
 */
export function useArrivals(deps: ArrivalDeps) {
  const { conversation, asking, subject, list, mayAskAboutTasks, mayDropWords } = deps
  const written = useQuestionDraft(deps)

  async function open(id: number) {
    const left = written.read()
    written.bringAlong(left)
    const listed = list.all.find((row) => row.id === id)
    // What doesn't open may have been deleted elsewhere.
    if (!(await conversation.open(id, listed?.title))) return void list.rows.load()
    subject.setShop()
    subject.clearTask()
    written.arrive(left)
  }

  /** Another conversation, by the person: its box is empty. What they have written waits where it was. */
  async function begin() {
    if (!conversation.state.isGone && !written.canWait() && !(await mayDropWords())) return
    const left = written.read()
    if (asking.begin()) written.leave(left)
  }

  /** The conversation that was open is deleted; null when all are. */
  function forget(id: number | null) {
    const left = written.read()
    if (asking.beginAnew()) written.giveWay(left)
    written.forget(id)
  }

  async function openNewest(newest: ReturnType<typeof list.newest>) {
    const left = written.read()
    if (await conversation.openNewest(newest)) written.arrive(left)
  }

  function takeConversation(): boolean {
    const id = store.aiConversationId
    store.aiConversationId = null
    if (id !== null) void open(id)
    return id !== null
  }
  function takeQuestion(): boolean {
    const question = assistantBridge.pendingQuestion
    assistantBridge.pendingQuestion = null
    return question !== null && asking.send(question)
  }
  function takeTask(): boolean {
    const task = takeAiTask()
    if (task === null || !mayAskAboutTasks()) return false
    const left = written.read()
    if (asking.beginAnew()) written.giveWay(left)
    void subject.takeTask(task)
    return true
  }
  /** A link waits until it is known whether this person may use it. */
  function takeLink() {
    const { aiLink, visibility } = store
    if (aiLink === null || visibility === null) return
    store.aiLink = null
    if (visibility.aiContext) subject.takeLink(aiLink)
  }

  /** Goes on where the screen was left. What was chosen there gives way to what a link is about. */
  async function goOn(before: QuestionDraft) {
    const { conversation: place, asked } = before
    written.putBack(store.aiLink ? { ...before, chosen: { ...subject.state } } : before)
    // What was being asked may have begun a conversation.
    if (place === null && asked !== null) await openNewest(list.newestWith(asked))
    else void list.rows.load()
    if (place !== null && !(await conversation.open(place))) written.bringAlong(before)
    // It was refused with nobody there to see it.
    const { id, opening } = conversation.state
    const isHere = opening === null && (id === null || id === place)
    if (asked !== null && isHere && conversation.lastQuestion?.text !== asked)
      asking.useQuick({ question: asked })
  }

  const { before } = written
  if (takeTask() || takeConversation() || takeQuestion()) {
    if (before) written.giveWay(before)
    void list.rows.load()
  } else if (before) void goOn(before)
  else void openNewest(list.newest())
  // What opens too late would take the words that wait for whoever is back by then.
  onScopeDispose(conversation.goOn)
  watchEffect(takeLink)
  watch(() => store.aiConversationId, takeConversation)
  watch(() => store.aiTask, takeTask)

  return { open, begin, forget }
}
