/*
 * Builds an inbox in memory, serves it page by page through a fake hub to the real message store,
 * and returns the function to be measured. The data and the store are made once, outside that
 * function, so each run covers only loading, marking, filtering and grouping.
 */
import { okResponse } from '../../../shared/testing'
import { streamOf, streamOptions } from './received/stream'
import { inboxPage, rawReminder } from './records/testing'
import { wantedRows } from './workspace/message_filter'
import { createMessageStore } from './workspace/message_store'

const PAGE = 50

/**
 * For `npm run bench`: loads, marks, filters and groups an inbox of `size` reminders. The message
 * screens reload and regroup the whole inbox whenever the unread count changes.
 */
export const longInput = {
  what: 'reminders',
  async work(size: number) {
    // Reminders are one hour apart, newest first. Company names repeat every five, so the filter
    // below keeps about a fifth of the rows.
    const all = Array.from({ length: size }, (_, at) =>
      rawReminder(at + 1, {
        created_at: new Date(1_767_225_600_000 - at * 3_600_000).toISOString(),
        company_name: `公司 ${at % 5}`,
      }),
    )
    const { state, load, markOne } = createMessageStore({
      hub: {
        inboxPage: async (_, offset) => {
          const next = offset + PAGE
          // For 120 reminders, offsets 0 and 50 lead to 50 and 100, and offset 100 gives null, the
          // end of the list.
          const next_offset = next < size ? next : null
          return okResponse(inboxPage(all.slice(offset, next), { next_offset, total: size }))
        },
        inboxClasses: async () => okResponse({ audiences: [] }),
        markRead: async (id) => okResponse({ id, read_at: '2026-03-02' }),
        readGroup: async () => okResponse(),
      },
      scope: () => ({ company: '', shop: '' }),
      noteRead: () => undefined,
      pollNow: () => Promise.resolve(),
      showError(text) {
        // Throwing keeps a failed run from passing as a fast one.
        throw new Error(String(text))
      },
    })
    return async () => {
      await load()
      const [first] = state.items
      if (first) await markOne(first)
      const rows = wantedRows(state.items, 'all', { facet: 'company-name:公司 1', keyword: '提醒' })
      return [streamOf(state.items).length, streamOptions(state.items).length, rows.length]
    }
  },
}
