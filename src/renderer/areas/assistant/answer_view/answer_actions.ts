/** What `answer_view` is given: an answer, where it stands in its conversation, and what can be done. */
import type { V2Answer } from '../answer/ai_answer'

export type Rating = 'up' | 'down'
export type PushFrequency = 'daily' | 'weekly'

/** One record serves all answers of a conversation. Each action says by itself how it went. */
export interface AnswerActions {
  /** Asks this in the same conversation. */
  readonly send: (text: string) => void
  /** Asks again what this answer has failed to tell. */
  readonly retry: (answer: V2Answer) => void
  /** Asks the last question again. */
  readonly reask: () => void
  /** Resolves to whether the service has it. */
  readonly rate: (answer: V2Answer, rating: Rating, note: string | null) => Promise<boolean>
  readonly remember: (answer: V2Answer) => Promise<unknown>
  /**
   * Null takes back whatever pushes the question. Resolves when the schedules were read again; until
   * then the choice is busy.
   */
  readonly schedule: (question: string, frequency: PushFrequency | null) => Promise<unknown>
  readonly exportAnswer: (answer: V2Answer) => void
  /** Shows where a figure of an answer comes from; an empty text means all its sources. */
  readonly showSource: (ref: string, answer: V2Answer) => void
  /** Left out where the window may open none. */
  readonly openLink?: (url: string) => void
  /** Left out where no tasks can be made of answers. */
  readonly makeTask?: (answer: V2Answer, question: string) => void
  readonly openTask?: (id: number) => void
}

export interface AnswerViewProps {
  readonly answer: V2Answer
  /** Whether this is the answer that the conversation is waiting for. */
  readonly live?: boolean
  /** Empty when unknown. */
  readonly question?: string
  /** Whose figures it is about, such as "素岩 · 含经营数". */
  readonly scope?: string
  readonly readOnly?: boolean
  /** Nothing can be asked while another answer is being written. */
  readonly busy?: boolean
  /** The question is pushed regularly already. */
  readonly scheduled?: boolean
  /** Nothing follows it in the conversation. */
  readonly last?: boolean
  /** The source that is being looked at. */
  readonly source?: string | null
  readonly taskId?: number | null
  readonly actions: AnswerActions
}

/** `grow`: more of the answer is on the page than before. */
export interface AnswerViewEvents {
  readonly grow: []
}
