import type { TaskRef } from '../../../../base/store'

/** Where the page of a task leads to; null where its window knows no such way. */
export interface TaskNavigation {
  /** The sites to which a task's source may link. */
  readonly linkHosts: readonly string[]
  readonly openSource: (url: string) => unknown
  readonly openRules: (() => unknown) | null
  readonly askAi: ((task: TaskRef) => void) | null
  readonly toLists: (() => void) | null
}
