/** Passes a task to the assistant's screen through the store. `takeAiTask` returns it only once. */
import { str } from '../../../../core/tools/readers'
import { setPage, store } from '../../../base/store'
import type { TaskRef, Visibility } from '../../../base/store'
import { canOpen } from '../../../routes/can_open'
import { EVIDENCE_MAX } from './task'
import type { Task } from './task'

export function taskRefOf({
  id,
  title,
  shopCode,
  companyId,
}: Pick<Task, 'id' | 'title' | 'shopCode' | 'companyId'>): TaskRef {
  return Object.freeze({
    todoId: id,
    title,
    shopCode: shopCode || null,
    ...(companyId && { companyId }),
  })
}

export function withTaskEvidence(ref: TaskRef, evidence: unknown): TaskRef {
  const text = (str(evidence) ?? '').trim().slice(0, EVIDENCE_MAX)
  return text === '' ? ref : Object.freeze({ ...ref, evidence: text })
}

/** Whether the user can open the assistant's chat. */
export const canAskAi = () => canOpen('assistant/thread')

export const canAskTaskAi = (visibility: Visibility | null): boolean =>
  visibility?.aiTaskLink === true && canAskAi()

export function askAiAbout(ref: TaskRef) {
  if (!canAskTaskAi(store.visibility)) return
  store.aiTask = ref
  setPage('ai')
}

export function takeAiTask(): TaskRef | null {
  const ref = store.aiTask
  store.aiTask = null
  return ref
}
