/*
 * Generates `size` alerts with repeating titles and serves them from memory in pages, as the
 * alerts model expects. The preparation is done once, in `work`; the function it returns loads,
 * narrows and exports with that same model.
 */
import { okResponse } from '../../../shared/testing'
import { createTestDeps } from '../../base/model_kit/testing'
import { createAlerts } from './alerts/alerts_model'
import { alert } from './alerts/testing'

const PAGE = 200
const KINDS = ['停单客户召回', '高售后预警', '库存预警', '差评待回复']

/** Benchmark: loads, groups, searches and exports `size` reminders. */
export const longInput = {
  what: 'alerts',
  async work(size: number) {
    const all = Array.from({ length: size }, (_, at) =>
      alert(at, { title: `${KINDS[at % KINDS.length]}：${at % 40} 店（${at % 60} 个）` }),
    )
    const { deps, saved } = createTestDeps()
    const model = createAlerts({
      ...deps,
      todos: {
        async list({ cursor } = {}) {
          // The cursor is the end of the previous page as a text. With a size of 450, the pages
          // end at 200, 400 and 600; the last is beyond the size, so its next_cursor is null.
          const end = Number(cursor ?? 0) + PAGE
          const items = all.slice(end - PAGE, end)
          return okResponse({ items, next_cursor: end < size ? String(end) : null })
        },
      },
      fenxiUrl: () => null,
      openLink: async () => ({ kind: 'blocked', text: '' }),
      copy: async () => true,
      confirm: async () => true,
    })
    return async () => {
      await model.list.load()
      const { groups } = model.shown.stats
      model.narrow({ keyword: '7 店' })
      await model.exportAll()
      model.narrow({ keyword: '' })
      return [groups, saved.length]
    }
  },
}
