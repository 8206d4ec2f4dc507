/** What people can do within an answer, for whatever depth it stands in. */
import { inject, provide } from 'vue'
import type { InjectionKey } from 'vue'
import type { Sheet } from '../../records/table_files'

export interface AnswerMeans {
  /** The source that is being looked at. */
  readonly chosen: () => string | null
  readonly showSource: (ref: string) => void
  readonly openLink?: ((url: string) => void) | undefined
  readonly copyTable: (table: Sheet) => void
  readonly saveTable: (table: Sheet) => void
  readonly copyCode: (code: string) => void
}

const KEY: InjectionKey<AnswerMeans> = Symbol('answer means')

export const provideAnswerMeans = (means: AnswerMeans) => provide(KEY, means)

export function useAnswerMeans(): AnswerMeans {
  const means = inject(KEY)
  if (!means) throw new Error('This piece stands in an answer only')
  return means
}
