/** Questions that the service keeps ready for a person. */
import { every, filled, idOf, obj } from '../../../../core/tools/readers'
import { shape } from '../../../../core/tools/shapes'
import type { Accepted } from '../../../../core/tools/shapes'
import { withUnreadable } from '../../../base/requests/status_text'
import { serviceFailure } from './ai_v2_api'

const questionOf = shape({
  id: (value) => idOf(value) ?? filled(value),
  title: filled,
  question: filled,
})
export type QuickQuestion = Accepted<typeof questionOf>

/** All of them, or null: a list with gaps would look whole. */
export const quickQuestionsOf = (answer: unknown) => every(obj(answer)?.items, questionOf)

export const quickFailure = withUnreadable(serviceFailure, '数据服务暂时不可用，常用问题内容不完整')
