import { confirm } from './confirm'
import type { Question } from './confirm'
import type { Form } from './form'

const QUESTION = Object.freeze({
  title: '放弃填写的内容？',
  text: '关掉以后，刚才填写的内容不会保留。',
  yes: '放弃',
  no: '继续填写',
  danger: true,
})

export const confirmLeaving = (more: Partial<Pick<Question, 'text' | 'stays' | 'over'>> = {}) =>
  confirm({ ...QUESTION, ...more })

/**
 * Closes a form; asks first if it has unsaved input. A form that is being saved closes at once, as
 * saving a batch can take minutes.
 */
export async function leaveForm({
  state,
  isUnsaved,
  close,
}: Pick<Form, 'state' | 'isUnsaved' | 'close'>) {
  if (state.busy || !isUnsaved() || (await confirmLeaving())) close()
}
