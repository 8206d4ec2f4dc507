/** The items of a conversation: questions and answers. */
import { shallowReactive } from 'vue'
import { nonBlank, list, obj } from '../../../../core/tools/readers'
import { text } from '../../../../core/tools/shapes'
import { newV2Answer } from '../answer/ai_answer'
import type { V2Answer } from '../answer/ai_answer'
import { answerFromV2History } from '../answer/answer_events'
import type { AskedAbout } from './subject'

export interface QuestionItem {
  readonly kind: 'user'
  readonly key: number
  readonly text: string
  readonly at: string | null
}

export interface AnswerItem {
  readonly kind: 'answer'
  readonly key: number
  /** Replaced with each event of the stream; only this item is rendered again. */
  answer: V2Answer
  readonly question: string
  readonly at: string | null
  /**
   * The company, task and so on that were sent with the question; missing if it was loaded from
   * history.
   */
  readonly about?: AskedAbout | undefined
  /** Describes the data that the answer covers; missing if its question was loaded from history. */
  readonly scope?: string | undefined
}

export type ChatItem = QuestionItem | AnswerItem

let lastKey = 0
const newKey = () => (lastKey += 1)

export const questionItem = (question: string, at: string | null): QuestionItem =>
  Object.freeze({ kind: 'user', key: newKey(), text: question, at })

export const answerItem = (item: Omit<AnswerItem, 'kind' | 'key'>): AnswerItem =>
  shallowReactive({ ...item, kind: 'answer', key: newKey() })

export function itemsOfConversation(
  data: unknown,
  now: number,
): { title: string; items: ChatItem[] } {
  const conversation = obj(data)
  let question = ''
  const items = list(conversation?.messages).flatMap((raw): ChatItem[] => {
    const message = obj(raw)
    const at = nonBlank(message?.created_at)
    if (message?.role === 'user') {
      question = text(message.content)
      return [questionItem(question, at)]
    }
    if (message?.role !== 'assistant') return []
    return [answerItem({ answer: answerFromV2History(message, newV2Answer(now)), question, at })]
  })
  return { title: nonBlank(conversation?.title) ?? '', items }
}

export const isAnswer = (item: ChatItem): item is AnswerItem => item.kind === 'answer'
export const isQuestion = (item: ChatItem): item is QuestionItem => item.kind === 'user'

/** The company and shop that are named at the beginning of a stored question. */
export function scopeOfQuestion(question: string): string[] {
  const shop = /^关于店铺「([^」]*)」(?:（([^）]*)）)?/.exec(question)
  const company = shop ? shop[2] : /^关于公司「([^」]*)」/.exec(question)?.[1]
  return [company, shop?.[1]].filter((name) => name !== undefined && name !== '') as string[]
}
