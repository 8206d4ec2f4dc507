/*
 * Checks the screen of a single task: the ways to open it, and the drafts written on it. The tests
 * fetch real tasks through the page's own interface, open them by link, list or number, and
 * compare what the screen and the service report. Drafts belong to their task, so they must
 * survive a change of task or screen without showing up on another task.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { test } from './harness'

/**
 * Many more reports than the timeline shows at first, so that shortening it makes a difference.
 */
const LONG = 200

const field = (main: Page) => main.getByLabel('现场反馈')
const picker = (main: Page) => main.getByRole('combobox', { name: '选一件任务' })
const button = (main: Page, name: string) => main.getByRole('button', { name, exact: true })

type Todo = Readonly<Record<string, unknown>> & { readonly id: number; readonly title: string }

/**
 * Runs inside the page and so uses the login of the person in that window.
 */
const tasksOf = (main: Page) =>
  main.evaluate(async () => {
    const params = { scope: 'mine', status: 'in_progress', single_only: true }
    const { data } = await mv.api({ method: 'GET', path: '/api/plan/todo', params })
    return (data as { items: Todo[] }).items
  })

/** Whether a progress report on this task needs nothing but a note. */
const isPlain = (task: Todo) =>
  task.can_report && !task.need_recall && !task.need_outcome && !task.need_clearance

test('a task opens from a reminder, a link, a list and by its number, and the service is notified each time', async ({
  client,
}) => {
  await client.login('程小溪')
  // Opened first: the first time, `openScreen` reloads the page for a screen that the menu hides,
  // which would open the current task again.
  const main = await client.openScreen('tasks/single')
  const [first, second, third, fourth] = await tasksOf(main)
  // Stops with a clear message if there are too few tasks, and tells the compiler that all four
  // exist.
  if (!first || !second || !third || !fourth) throw new Error('too few tasks')
  const shows = ({ id }: Todo) => main.locator('h2 + p', { hasText: `T-${id}` }).waitFor()

  const title = '有一件事要你办'
  await client.service.remind({ person: 'operator', title, link: `/plan/todo/${first.id}` })
  await button(main, '消息中心').click()
  const reminder = main.locator('[id^=msg-]').filter({ hasText: title })
  await reminder.getByRole('button', { name: '去处理' }).click()
  await shows(first)

  await main.evaluate((id) => mv.openLink(`/plan/todo/${id}`), second.id)
  await shows(second)

  // Waits for the matching option before Enter is pressed, as the key could otherwise come before
  // the search result.
  await picker(main).fill(`T-${third.id}`)
  await main.getByRole('option', { name: third.title }).waitFor()
  await picker(main).press('Enter')
  await shows(third)

  await client.openScreen('tasks/single')
  const row = main.locator('tbody tr').filter({ hasText: `T-${fourth.id}` })
  await row.getByRole('button', { name: '更多' }).click()
  await row.getByRole('menuitem', { name: '打开' }).click()
  await shows(fourth)
  const opened = async () =>
    (await client.service.requests()).filter(({ path }) => path.endsWith('/opened')).length
  // One notice for each of the four ways of opening. Polled, because a notice may reach the
  // service after the task is shown.
  await expect.poll(opened).toBe(4)
})

test('half-written feedback and reports on a task are kept when another task or screen is opened', async ({
  client,
}) => {
  const main = await client.login('程小溪')
  // A plain task is needed, because the report below is confirmed with nothing but a note.
  const [first, second] = (await tasksOf(main)).filter(isPlain)
  if (!first || !second) throw new Error('too few tasks')
  const open = (id: number) => main.evaluate((link) => mv.openLink(link), `/plan/todo/${id}`)

  // A long timeline shows only its newest entries at first.
  await main.evaluate(
    async ([id, times]) => {
      // Each report is awaited before the next is sent, so number 200 is the newest and must be
      // among the few entries shown.
      for (let at = 1; at <= times; at += 1)
        await mv.api({
          method: 'POST',
          path: `/api/plan/todo/${id}/report`,
          body: { note: `问到第 ${at} 家`, evidence: '' },
        })
    },
    [first.id, LONG] as const,
  )
  await open(first.id)
  await main.getByText(`问到第 ${LONG} 家`).first().waitFor()
  expect(await main.locator('.timeline li').count()).toBeLessThan(20)

  await field(main).fill('供应商说推迟 5 天')
  await button(main, '回报进展').click()
  const note = main.getByRole('dialog').getByLabel('做了什么')
  await note.fill('写了十分钟')
  await open(second.id)
  await main.getByRole('heading', { name: second.title }).waitFor()
  // An empty field shows that the first task's feedback hasn't moved to the second.
  expect(await field(main).inputValue()).toBe('')
  // Leaves the task screen altogether, so the drafts can't survive merely by staying in its
  // fields.
  await main.evaluate(() => (location.hash = '#/oa/plans/0'))
  await field(main).waitFor({ state: 'detached' })
  await open(first.id)
  await note.waitFor()
  expect([await note.inputValue(), await field(main).inputValue()]).toEqual([
    '写了十分钟',
    '供应商说推迟 5 天',
  ])
  await main.getByRole('dialog').getByRole('button', { name: '确认' }).click()
  await main.getByText('已回报进展', { exact: true }).waitFor()
  await main.locator('.timeline').getByText('写了十分钟').waitFor()
  // Sending the report must use up only the report's draft, not the separate feedback.
  expect(await field(main).inputValue()).toBe('供应商说推迟 5 天')
})
