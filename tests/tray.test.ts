import { expect } from 'vitest'
import { test, until } from './harness'
import type { Client } from './harness'

/** Records the paths of all requests from now on. */
async function listen({ service }: Client) {
  const all = async () => (await service.requests()).map(({ path }) => path)
  const before = (await all()).length
  const heard = async () => (await all()).slice(before)
  return {
    heard,
    hears: (path: string, times = 1) =>
      until(path, async () => (await heard()).filter((each) => each === path).length >= times),
  }
}
const LISTS = ['/api/hub/inbox/folded', '/api/hub/inbox/classes']

test('a window that is closed to the tray loads no lists until it is opened again', async ({
  client,
}) => {
  await client.login('顾明岩')
  const loading = await listen(client)
  const main = await client.openScreen('messages/received')
  for (const path of LISTS) await loading.hears(path)
  await main.locator('[id^=msg-]').first().waitFor()
  await client.closeByHand(main)
  await until('the window to hide', async () => !(await client.isShown(main)))

  const closed = await listen(client)
  for (const times of [1, 2]) {
    await client.service.remind({ title: `第 ${times} 条` })
    await main.evaluate(() => mv.pollNow())
    await closed.hears('/api/plan/todo/data-rev', times)
  }
  expect((await closed.heard()).filter((path) => LISTS.includes(path))).toEqual([])
  await client.secondStart()
  await main.getByText('第 2 条').first().waitFor()
  await expect
    .poll(async () => (await closed.heard()).filter((path) => LISTS.includes(path)).sort())
    .toEqual([...LISTS].sort())
})

test('a client that starts in the tray loads its first screen only when the window is opened', async ({
  client,
}) => {
  await client.login('顾明岩')
  await client.end()
  const morning = await listen(client)
  await client.restart('--hidden')
  await morning.hears('/api/plan/todo/data-rev')
  await morning.hears('/api/client/entries')
  expect((await morning.heard()).filter((path) => path.startsWith('/api/home/'))).toEqual([])

  await client.secondStart()
  const main = await client.window('main')
  await until('the home page', () => main.url().endsWith('#/oa/workbench/1'))
  await morning.hears('/api/home/today')
})
