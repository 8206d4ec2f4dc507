/** Props, events and actions of `answer_view`. */
import type { V2Answer } from '../answer/ai_answer'

export type Rating = 'up' | 'down'
export type PushFrequency = 'daily' | 'weekly'

/** Actions on an answer. They show their own success and error messages. */
export interface AnswerActions {
  /** Sends a question in the same conversation. */
  readonly send: (text: string) => void
  /** Asks the question of a failed answer again, at the end of the conversation. */
  readonly retry: (answer: V2Answer) => void
  /** Replaces the last answer: asks its question again. */
  readonly reask: () => void
  /** Resolves to whether the service has accepted the rating. */
  readonly rate: (answer: V2Answer, rating: Rating, note: string | null) => Promise<boolean>
  readonly remember: (answer: V2Answer) => Promise<unknown>
  /** Schedules the question; a frequency of null cancels its schedule. */
  readonly schedule: (question: string, frequency: PushFrequency | null) => Promise<unknown>
  readonly exportAnswer: (answer: V2Answer) => void
  /** Shows the source of a figure; an empty `ref` shows all sources of the answer. */
  readonly showSource: (ref: string, answer: V2Answer) => void
  /** Missing in windows that may not open links. */
  readonly openLink?: (url: string) => void
  /** Missing while tasks can't be created from answers. */
  readonly makeTask?: (answer: V2Answer, question: string) => void
  readonly openTask?: (id: number) => void
}

export interface AnswerViewProps {
  readonly answer: V2Answer
  /** Whether this is the answer that the conversation is waiting for. */
  readonly live?: boolean
  /** The question that was answered; empty if unknown. */
  readonly question?: string
  /** The data that the answer covers, such as "素岩 · 含经营数". */
  readonly scope?: string
  readonly readOnly?: boolean
  /** Whether any answer is being written. Questions are disabled until it has ended. */
  readonly busy?: boolean
  /** Whether the question is scheduled already. */
  readonly scheduled?: boolean
  /** Whether this is the last item of the conversation. */
  readonly last?: boolean
  /** ID of the selected source, which is highlighted. */
  readonly source?: string | null
  readonly taskId?: number | null
  readonly actions: AnswerActions
}

/** `grow`: new content of the answer has been rendered. */
export interface AnswerViewEvents {
  readonly grow: []
}
