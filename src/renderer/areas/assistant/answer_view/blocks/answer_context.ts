/** Actions that `answer_view` provides to the blocks inside it, however deeply nested. */
import { inject, provide } from 'vue'
import type { InjectionKey } from 'vue'
import type { Sheet } from '../../records/table_files'

export interface AnswerContext {
  /** ID of the selected source. */
  readonly chosen: () => string | null
  readonly showSource: (ref: string) => void
  readonly openLink?: ((url: string) => void) | undefined
  readonly copyTable: (table: Sheet) => void
  readonly saveTable: (table: Sheet) => void
  readonly copyCode: (code: string) => void
}

const KEY: InjectionKey<AnswerContext> = Symbol('answer context')

export const provideAnswerContext = (deps: AnswerContext) => provide(KEY, deps)

export function useAnswerContext(): AnswerContext {
  const deps = inject(KEY)
  if (!deps) throw new Error('useAnswerContext() works only inside answer_view')
  return deps
}
