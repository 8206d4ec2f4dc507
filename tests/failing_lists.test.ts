/*
 * Makes list requests fail and checks what the user sees and can still do. The first test goes
 * through the table of screens and expects one alert and no text for an empty list. The second
 * follows the keyboard focus on 重试 through a retry that is held and then fails.
 */
import { expect } from 'vitest'
import { test } from './harness'

/** Screens with one list each: the list's request, its `data-block` and its text when empty. */
const LISTS = [
  ['manage/oplog', '/api/admin/oplog*', 'OA-10-8.b1', '没有符合条件的记录'],
  ['manage/people', '/api/admin/persons', 'OA-10-1.b1', '当前筛选下没有人员'],
  ['workbench/alerts', '/api/plan/todo', 'OA-01-5.b1', '当前范围没有未结束的经营提醒'],
  ['tasks/single', '/api/plan/todo', 'OA-02-2.b1', '当前筛选下没有单件任务'],
  ['assistant/memories', '/api/ai/v2/*', 'OA-05-3.b1', '没有记住的内容'],
  ['plans/goals', '/api/plan/goals*', 'OA-06-4.c1', '还没有目标'],
] as const

test('a list that fails to load shows one error message, and not the text for an empty list', async ({
  client,
}) => {
  await client.login('沈书岚')
  for (const [name, path, block, empty] of LISTS) {
    await client.service.fault({ path, status: 500 })
    const main = await client.openScreen(name)
    // Picks the screen that contains this block, so that alerts elsewhere on the page aren't
    // counted.
    const screen = main.locator('.screen').and(main.locator(`:has([data-block="${block}"])`))
    await screen.getByRole('button', { name: '重试' }).first().waitFor()
    const counts = [await screen.getByRole('alert').count(), await screen.getByText(empty).count()]
    // The block is in both arrays just to show in a failure which list was wrong.
    expect([block, ...counts]).toEqual([block, 1, 0])
  }
})

test('重试 keeps the keyboard focus while it is loading and after it has failed again', async ({
  client,
}) => {
  const path = '/api/plan/tasks/today'
  await client.login('顾明岩')
  await client.service.fault({ path, status: 500 })
  const main = await client.openScreen('plans/schedule')
  const retry = main.getByRole('button', { name: '重试' }).first()
  const isFocused = () => retry.evaluate((button) => button === document.activeElement)
  await retry.waitFor()

  await client.service.clearFaults()
  // Holding the response keeps the retry in its loading state until the focus has been checked.
  await client.service.fault({ path, held: true, status: 500 })
  await retry.press('Enter')
  await expect.poll(client.service.heldCount).toBe(1)
  expect(await isFocused()).toBe(true)
  await client.releaseResponses()
  await main.locator('.is-loading').waitFor({ state: 'detached' })
  expect(await isFocused()).toBe(true)
})
