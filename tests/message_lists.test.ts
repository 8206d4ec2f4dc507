import { expect } from 'vitest'
import { test } from './harness'

test('a boss nudges again, reads the reminder and goes on to its task', async ({ client }) => {
  await client.login('顾明岩')
  const main = await client.openScreen('messages', 3)
  const rows = main.locator('tbody tr')
  const free = main.locator('button:enabled', { hasText: '再次催办' })
  const title = await rows.filter({ has: free }).first().locator('.td-clip').first().innerText()
  const row = rows.filter({ hasText: title })
  const nudges = row.locator('td').nth(2)
  expect(await nudges.innerText()).toBe('0')
  await row.getByRole('button', { name: '再次催办' }).click()
  await main.getByText('已再次催办').waitFor()
  await expect.poll(() => nudges.innerText()).toBe('1')

  // Reading a reminder asks for no task again.
  await client.service.remind({ person: 'boss', category: 'todo_nudge', title: '催一下补货' })
  await main.evaluate(() => mv.pollNow())
  const fresh = rows.filter({ hasText: '催一下补货' })
  const taskReads = async () =>
    (await client.service.requests()).filter(({ path }) => /\/plan\/todo\/\d+$/.test(path)).length
  await fresh.getByRole('button', { name: '标为已读' }).waitFor()
  const before = await taskReads()
  await fresh.getByRole('button', { name: '标为已读' }).click()
  await main.getByText('已标为已读').waitFor()
  expect(await taskReads()).toBe(before)

  await row.getByRole('button', { name: '打开' }).click()
  await main.getByRole('heading', { name: title.replace(/^.*没按时办：/, '') }).waitFor()
})
