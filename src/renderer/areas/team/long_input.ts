/*
 * Prepares a pool model over a fake service for a chosen number of tasks and returns the function
 * that does the work. The tasks are built once, up front; the fake hands them out in pages, and
 * the model follows the cursors until there are no more.
 */
import { okResponse } from '../../../shared/testing'
import { screenDeps } from '../../base/model_kit/screen_deps'
import { createPool } from './pool/pool_model'
import { NO_FILTER } from './pool/pool_tasks'
import { poolTiles } from './pool/pool_texts'

const PAGE = 200

const taskAt = (_: unknown, at: number) => ({
  id: at,
  title: `核对第 ${at} 笔退款`,
  detail: '',
  status: 'open',
  actions: [],
  module: `清单 ${at % 7}`,
  company_id: 'SH03',
  shop_code: `suyan_${at % 9}`,
  shop_name: `店铺 ${at % 9}`,
  created_at: '2026-02-27T08:00:00+08:00',
})

/** For the benchmark: loads `size` unassigned tasks page by page, groups them and searches them. */
export const longInput = {
  what: 'unassigned tasks',
  async work(size: number) {
    const items = Array.from({ length: size }, taskAt)
    const none = async () => okResponse({ items: [] })
    const { pool, shown, state } = createPool({
      ...screenDeps,
      duban: { board: none },
      todos: {
        async list(params = {}) {
          // The cursor is the index of the next task as text. For 450 tasks the pages start at 0,
          // 200 and 400, and the last one returns null.
          const start = Number(params.cursor ?? 0)
          const end = start + PAGE
          return okResponse({
            items: items.slice(start, end),
            total: size,
            next_cursor: end < size ? String(end) : null,
          })
        },
        get: none,
        assignees: none,
        assign: none,
        batchAssign: none,
      },
      changed: () => undefined,
    })
    return async () => {
      await pool.load()
      // Counted before the filter is set, so both numbers cover all loaded tasks.
      const counts = [shown.groups.length, poolTiles(shown).length]
      state.filter = { ...NO_FILTER, keyword: '店铺 1' }
      return [...counts, shown.filtered.length]
    }
  },
}
