/*
 * Runs the model of single tasks on generated data, with a stub in place of the service. `work`
 * prepares the tasks and the model; the function that it returns loads them and reads the computed
 * rows and texts, which are calculated only when something reads them.
 */
import { okResponse } from '../../../../shared/testing'
import { screenDeps } from '../../../base/model_kit/screen_deps'
import { createSingleTasks } from './single_model'
import { NO_FILTER, SOURCES } from './single_tasks'

const PAGE = 200
const TIERS = ['week', 'must', 'info']

/**
 * Ids interleave the sources, so that no two tasks share one and merging drops nothing. With three
 * sources, `at` 1 gives the ids 3, 4 and 5.
 */
const taskAt = (source: string) => (_: unknown, at: number) => ({
  id: at * SOURCES.length + SOURCES.findIndex(({ value }) => value === source),
  title: `核对第 ${at} 笔退款`,
  detail: '',
  status: 'open',
  source,
  ai_exec: true,
  actions: ['claim'],
  tier: TIERS[at % TIERS.length],
  overdue: at % 5 === 0,
  company_name: `公司 ${at % 5}`,
})

/** For the benchmark: loads `size` tasks page by page, then merges, sorts and searches them. */
export const longInput = {
  what: 'tasks',
  async work(size: number) {
    // The number of tasks per source, rounded up. With three sources, a size of 1000 gives 334
    // each, served as pages of 200 and 134.
    const total = Math.ceil(size / SOURCES.length)
    const sources = new Map<unknown, object[]>(
      SOURCES.map(({ value }) => [value, Array.from({ length: total }, taskAt(value))]),
    )
    const model = createSingleTasks({
      ...screenDeps,
      todos: {
        async list(params = {}) {
          const start = Number(params.cursor ?? 0)
          const end = start + PAGE
          return okResponse({
            items: sources.get(params.source)?.slice(start, end),
            total,
            next_cursor: end < total ? String(end) : null,
          })
        },
      },
      shopName: () => '',
      shopNames: () => new Map(),
    })
    return async () => {
      await model.list.load()
      const { rows, texts } = model.shown
      model.state.filter = { ...NO_FILTER, keyword: '公司 1' }
      return [rows.length, texts.groups.length, model.shown.rows.length]
    }
  },
}
