import { expect, test } from 'vitest'
import { answered } from '../../../../shared/testing'
import { notedMeans } from '../../../base/models/testing'
import { createPlanReminders } from './reminders_model'

test('older reminders follow those that are there, also when the pages are short', async () => {
  const asked: number[] = []
  const { load } = createPlanReminders({
    ...notedMeans().means,
    readOnly: () => false,
    plans: {
      reminders(_, offset) {
        asked.push(offset)
        const items = Array.from({ length: 20 }, (_each, at) => ({ id: String(offset + at + 1) }))
        return Promise.resolve(answered({ items, total: 40 }))
      },
      snooze: () => Promise.resolve(answered()),
      respond: () => Promise.resolve(answered()),
    },
  })
  await load.load()
  await load.more()
  expect(asked).toEqual([0, 20])
  expect(load.state.data).toMatchObject({ total: 40, next: null })
  expect(load.state.data?.items).toHaveLength(40)
})
