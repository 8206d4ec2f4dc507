import { watch, watchEffect } from 'vue'
import { store } from '../../../base/store'
import { takeAiTask } from '../../tasks/shared/ask_ai'
import type { Asking } from '../asking/asking'
import type { Conversation } from '../asking/conversation'
import type { Subject } from '../asking/subject'
import type { ConversationList } from '../conversations/conversation_list'
import { assistantBridge } from '../shared/assistant_bridge'

export interface ArrivalDeps {
  readonly conversation: Conversation
  readonly asking: Asking
  readonly subject: Subject
  readonly list: ConversationList
  /** Whether questions about tasks are open to this person. */
  readonly mayAskAboutTasks: () => boolean
}

/**
 * What other screens and windows hand to the assistant: a conversation, a question, a task, a link of
 * the analysis site. Each is taken once. Without any, the newest conversation opens.
 */
export function useArrivals(deps: ArrivalDeps) {
  const { conversation, asking, subject, list, mayAskAboutTasks } = deps

  async function open(id: number) {
    const listed = list.all.find((row) => row.id === id)
    // What doesn't open may have been deleted elsewhere.
    if (!(await conversation.open(id, listed?.title))) return void list.rows.load()
    subject.setShop()
    subject.clearTask()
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
    asking.beginAnew()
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

  if (takeTask() || takeConversation() || takeQuestion()) void list.rows.load()
  else void conversation.openNewest(list.newest())
  watchEffect(takeLink)
  watch(() => store.aiConversationId, takeConversation)
  watch(() => store.aiTask, takeTask)

  return { open }
}
