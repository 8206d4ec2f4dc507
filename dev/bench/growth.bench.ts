import { afterAll, expect, test } from 'vitest'
import { streamOf, streamOptions } from '../../src/renderer/areas/messages/received/stream'
import { folded, sent } from '../../src/renderer/areas/messages/shared/testing'
import { wantedRows } from '../../src/renderer/areas/messages/workspace/message_filter'
import { createMessageStore } from '../../src/renderer/areas/messages/workspace/message_store'
import { answered } from '../../src/renderer/base/testing'
import { report } from './report'

afterAll(report.print)

const PAGE = 50

/** Everything that a change of the unread count sets off, with an inbox of this size. */
async function reload(size: number) {
  const all = Array.from({ length: size }, (_, at) =>
    sent(at + 1, {
      created_at: new Date(1_767_225_600_000 - at * 3_600_000).toISOString(),
      company_name: `公司 ${at % 5}`,
    }),
  )
  const { state, loadInbox, markOne } = createMessageStore({
    hub: {
      inboxPage: async (_, offset) => {
        const next = offset + PAGE
        const next_offset = next < size ? next : null
        return answered(folded(all.slice(offset, next), { next_offset, total: size }))
      },
      inboxClasses: async () => answered({ audiences: [] }),
      markRead: async (id) => answered({ id, read_at: '2026-03-02' }),
      readGroup: async () => answered(),
    },
    complain: expect.unreachable,
  })
  const begun = performance.now()
  await loadInbox()
  const [first] = state.items
  if (first) await markOne(first)
  const rows = wantedRows(state.items, 'all', { facet: 'company-name:公司 1', keyword: '提醒' })
  expect(streamOf(state.items).length).toBeGreaterThan(size)
  expect(streamOptions(state.items)).toHaveLength(10)
  expect(rows).toHaveLength(size / 5)
  return performance.now() - begun
}

const TIMES = 5

/** What one inbox of 1,000 takes; as many as make 5,000, so that clearing memory counts alike. */
async function few() {
  let sum = 0
  for (let inbox = 0; inbox < TIMES; inbox += 1) sum += await reload(1000)
  return sum / TIMES
}

test('the work of a growing inbox', async () => {
  let [small, large] = [Infinity, Infinity]
  // Other work on the computer only ever adds to a run, so the best ones count.
  for (let run = 0; run < 30; run += 1) {
    small = Math.min(small, await few())
    large = Math.min(large, await reload(1000 * TIMES))
  }
  report.add('work: 5,000 reminders ÷ 1,000', large / small, 6)
})
