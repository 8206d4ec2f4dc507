/** For tests only: sample tasks, and what the model of a task list needs. */
import type { Rec } from '../../../../core/tools/readers'
import { okResponse } from '../../../../shared/testing'
import { createTestDeps } from '../../../base/model_kit/testing'
import { sentTask } from '../action/testing'
import { taskOf } from '../shared/task'
import type { Task } from '../shared/task'

export const sent = (id: number, more: Rec = {}) =>
  sentTask({ id, status: 'open', source: 'oa', ...more })

/** The same task, parsed. */
export const listed = (id: number, more: Rec = {}) => taskOf(sent(id, more)) as Task

export const paged = (items: readonly Rec[], counts: Rec = {}) =>
  okResponse({ items, total: items.length, counts })

export function listDeps(...who: Parameters<typeof createTestDeps>) {
  const noted = createTestDeps(...who)
  return { ...noted, deps: { ...noted.deps, shopName: () => noted.view.shop && '旗舰店' } }
}
