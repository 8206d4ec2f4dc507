/** An answer of the assistant. Immutable: each event of its stream creates a new object. */
import type { AiV2Tier } from '../../../../core/ai_events'
import { nonBlank, isObj, validEntries } from '../../../../core/tools/readers'
import type { Rec } from '../../../../core/tools/readers'

export type V2Status = 'thinking' | 'streaming' | 'done' | 'stopped' | 'failed'

export const STEP_STATUSES = ['pending', 'running', 'done', 'error'] as const
export type V2StepStatus = (typeof STEP_STATUSES)[number]

export interface V2Step {
  readonly id: string
  readonly label: string
  readonly status: V2StepStatus
  readonly ms: number
  readonly detail: string | null
}

export interface V2Skill {
  readonly name: string
  readonly title: string
  readonly version: string | null
}

export interface V2ColumnMeta {
  readonly direction: 'higher_better' | 'lower_better' | null
  readonly valueKind: 'change' | 'level'
}

export interface V2Block {
  readonly kind: 'table' | 'chart'
  readonly ref: string
  readonly title: string
  readonly columns: readonly string[]
  readonly rows: readonly (readonly string[])[]
  readonly columnMeta: readonly (V2ColumnMeta | null)[]
  /** The chart exactly as the service sent it. */
  readonly chart: unknown
  readonly note: string
}

/** A question from the assistant to the user. */
export interface V2AskUser {
  readonly question: string
  readonly options: readonly string[]
  readonly allowFreeText: boolean
}

export interface V2Answer {
  readonly status: V2Status
  readonly estimate: {
    readonly seconds: number | null
    readonly budgetSeconds: number | null
    readonly text: string | null
  } | null
  readonly text: string
  readonly steps: readonly V2Step[]
  readonly skills: readonly V2Skill[]
  readonly blocks: readonly V2Block[]
  readonly followups: readonly string[]
  readonly askUser: V2AskUser | null
  /** Set when the service will finish the answer in the background and then send a reminder. */
  readonly background: {
    readonly steps: readonly string[]
    readonly etaMinutes: number
    readonly text: string
  } | null
  /** Set when the answer needs data that the service doesn't have. */
  readonly gap: { readonly missing: string } | null
  readonly conversationId: number | null
  readonly messageId: number | null
  readonly model: string | null
  readonly tier: AiV2Tier | null
  readonly costYuan: number | null
  /** Figures that the service could not verify. */
  readonly unverified: readonly string[]
  readonly error: string | null
  readonly startedAt: number
  readonly stateNote: string | null
}

export const newV2Answer = (now: number): V2Answer =>
  Object.freeze({
    status: 'thinking',
    estimate: null,
    text: '',
    steps: [],
    skills: [],
    blocks: [],
    followups: [],
    askUser: null,
    background: null,
    gap: null,
    conversationId: null,
    messageId: null,
    model: null,
    tier: null,
    costYuan: null,
    unverified: [],
    error: null,
    startedAt: now,
    stateNote: null,
  })

/** Marks an answer as stopped by the user. */
export const endV2Answer = (answer: V2Answer): V2Answer =>
  Object.freeze({ ...answer, status: 'stopped', error: null })

/** Whether the answer is still streaming to this page. */
export const isAnswerRunning = ({ status, background }: V2Answer, live: boolean): boolean =>
  live && background === null && (status === 'thinking' || status === 'streaming')

const MOST_OPTIONS = 4

export function askUserOf(data: Rec): V2AskUser | null {
  const question = nonBlank(data.question)
  return question === null
    ? null
    : Object.freeze({
        question,
        options: validEntries(data.options, nonBlank).slice(0, MOST_OPTIONS),
        allowFreeText: data.allow_free_text !== false,
      })
}

export function skillOf(data: unknown): V2Skill | null {
  if (!isObj(data)) return null
  const name = nonBlank(data.name)
  return name === null
    ? null
    : Object.freeze({ name, title: nonBlank(data.title) ?? name, version: nonBlank(data.version) })
}
