/*
 * Sends requests to a test service as several sample people and checks how one request changes the
 * answers to later ones. The fixed dates rely on the service's clock starting on 2026-03-02, and
 * `later` moves it forward. A refused request returns its status code as a plain number, which is
 * why some results are compared with 403 or 404.
 */
import { expect, test } from 'vitest'
import { openService } from '../../testing'

interface Reminder {
  id: number
  status: string
  hub_message_id: number | null
}

test('a plan item sends a reminder at its time, and again after a snooze', () => {
  const service = openService()
  const boss = service.as('boss')
  // Other messages may be in the inbox too, so this keeps only those of the plan area with the
  // title used here.
  const unread = () =>
    boss<{ items: { id: number; source: string; title: string }[] }>(
      'GET /api/hub/inbox?unread_only=true',
    ).items.filter(({ source, title }) => source === 'plan' && title === '给仓库打电话')
  // Finds the reminder through the unread message that it sent. With no unread message the wanted
  // id is undefined, which doesn't match reminders whose `hub_message_id` is null.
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
  // The service opens at most ten minutes before the planned 09:40, so this step makes the
  // reminder due.
  service.later(10 * 60_000)
  expect(unread()).toHaveLength(1)

  const first = reminder()
  expect(first).toMatchObject({ status: 'sent' })
  boss(`POST /api/plan/reminders/${String(first?.id)}/snooze`, { minutes: 30 })
  // Snoozing marks the first message as read, so nothing is unread until the second one arrives.
  expect(unread()).toHaveLength(0)
  service.later(30 * 60_000)
  expect(unread()).toHaveLength(1)
  // The second message belongs to the same reminder: a snooze moves it to a later time instead of
  // creating another.
  expect(reminder()?.id).toBe(first?.id)
})

test("a plan item that a boss adds for a colleague appears only in that colleague's plan", () => {
  const service = openService()
  const boss = service.as('boss')
  const { items: members } = boss<{ items: { id: number; name: string }[] }>(
    'GET /api/plan/admin/members',
  )
  const idOf = (name: string) => String(members.find((each) => each.name === name)?.id)
  const path = `/api/plan/admin/members/${idOf('许青')}`
  boss(`POST ${path}/tasks`, { title: '拍保温杯的主图', plan_date: '2026-03-02' })

  const titles = (name: string) =>
    service
      .as(name)<{ items: { title: string; assigned_by: unknown }[] }>('GET /api/plan/tasks/today')
      .items.filter(({ title }) => title === '拍保温杯的主图')
  expect(titles('许青')).toMatchObject([{ assigned_by: { name: '顾明岩' } }])
  expect(titles('孟岩')).toEqual([])

  // Seven days with two items each make 14, whether or not the colleague wrote any notes.
  expect(boss(`GET ${path}/daily?from=2026-03-02&to=2026-03-08`).items).toHaveLength(14)
  // The boss may use this route, but the id isn't among the boss's members, hence 404. The
  // operator below is refused before any lookup, hence 403.
  expect(boss('GET /api/plan/admin/members/3016/tasks')).toBe(404)
  expect(service.as('operator')('GET /api/plan/admin/members')).toBe(403)
})

test("a recurring rule creates items for today and tomorrow, and pausing it removes tomorrow's", () => {
  const boss = openService().as('boss')
  const days = () =>
    boss<{ items: { title: string; plan_date: string }[] }>(
      'GET /api/plan/tasks?from=2026-03-02&to=2026-03-08',
    )
      .items.filter(({ title }) => title === '给仓库打电话')
      .map(({ plan_date }) => plan_date)

  const rule = { title: '给仓库打电话', cron_expr: '0 10 * * *' }
  const { id } = boss<{ id: number }>('POST /api/plan/recurring', rule)
  expect(days()).toEqual(['2026-03-02', '2026-03-03'])
  boss(`PATCH /api/plan/recurring/${String(id)}`, { status: 'paused' })
  // Today's item stays when the rule is paused; only the one for the coming day is taken back.
  expect(days()).toEqual(['2026-03-02'])
  boss(`PATCH /api/plan/recurring/${String(id)}`, { status: 'active' })
  // Resuming creates tomorrow's item again without adding a second one for today.
  expect(days()).toEqual(['2026-03-02', '2026-03-03'])
})

test('a shift handover is visible to head office, but not to other companies', () => {
  const service = openService()
  const boss = service.as('boss')
  const [to] = boss<{ items: { id: number; name: string }[] }>('GET /api/plan/shifts/people').items
  boss('POST /api/plan/shifts', { day: '2026-03-02', shift: '夜班', to_person_id: to?.id })
  const nights = (person: string) =>
    service
      .as(person)<{ items: { shift: string }[] }>('GET /api/plan/shifts')
      .items.filter(({ shift }) => shift === '夜班')
  // `toMatchObject` also compares the length of an array, so head office has to see exactly one
  // such handover.
  expect(nights('hq')).toMatchObject([
    { company_id: 'SH03', from_person: { name: '顾明岩' }, to_person: { name: to?.name } },
  ])
  expect(nights('operator')).toEqual([])
})
