import { expect, test } from 'vitest'
import { openService } from '../../testing'

interface Reminder {
  id: number
  status: string
  hub_message_id: number | null
}

test('a plan item reminds at its time, and again after a snooze', () => {
  const service = openService()
  const boss = service.as('boss')
  const unread = () =>
    boss<{ items: { id: number; source: string; title: string }[] }>(
      'GET /api/hub/inbox?unread_only=true',
    ).items.filter(({ source, title }) => source === 'plan' && title === '给仓库打电话')
  const reminder = () =>
    boss<{ items: Reminder[] }>('GET /api/plan/reminders').items.find(
      ({ hub_message_id }) => hub_message_id === unread()[0]?.id,
    )

  boss('POST /api/plan/tasks', {
    title: '给仓库打电话',
    plan_date: '2026-03-02',
    planned_time: '09:40',
  })
  expect(unread()).toHaveLength(0)
  service.later(10 * 60_000)
  expect(unread()).toHaveLength(1)

  const first = reminder()
  expect(first).toMatchObject({ status: 'sent' })
  boss(`POST /api/plan/reminders/${String(first?.id)}/snooze`, { minutes: 30 })
  expect(unread()).toHaveLength(0)
  service.later(30 * 60_000)
  expect(unread()).toHaveLength(1)
  expect(reminder()?.id).toBe(first?.id)
})
