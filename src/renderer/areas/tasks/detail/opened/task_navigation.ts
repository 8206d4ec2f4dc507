import type { TaskRef } from '../../../../base/store'

/**
 * Links from the task page to other screens and sites. They differ by window; null hides a link.
 */
export interface TaskNavigation {
  /** The hosts to which a task's source link may lead. */
  readonly linkHosts: readonly string[]
  readonly openSource: (url: string) => unknown
  readonly openRules: (() => unknown) | null
  readonly askAi: ((task: TaskRef) => void) | null
  readonly toLists: (() => void) | null
}
