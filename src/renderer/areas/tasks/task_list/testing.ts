/** For tests only: sample tasks, and the dependencies of a task list's model. */
import type { Rec } from '../../../../core/tools/readers'
import { okResponse } from '../../../../shared/testing'
import { createTestDeps } from '../../../base/model_kit/testing'
import { sentTask } from '../action/testing'
import { taskOf } from '../shared/task'
import type { Task } from '../shared/task'

/**
 * `more` is spread last, so it can override each default, even `id`.
 */
export const rawTask = (id: number, more: Rec = {}) =>
  sentTask({ id, status: 'open', source: 'oa', ...more })

export const parsedTask = (id: number, more: Rec = {}) => taskOf(rawTask(id, more)) as Task

/**
 * `total` is the number of items passed in, so the response describes a list that fits on one
 * page.
 */
export const pageResponse = (items: readonly Rec[], counts: Rec = {}) =>
  okResponse({ items, total: items.length, counts })

/**
 * The shop name is read from the view at each call, so a test that changes `view.shop` also
 * changes the scope text.
 */
export function listDeps(...who: Parameters<typeof createTestDeps>) {
  const testDeps = createTestDeps(...who)
  return { ...testDeps, deps: { ...testDeps.deps, shopName: () => testDeps.view.shop && '旗舰店' } }
}
