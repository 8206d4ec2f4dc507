/*
 * Checks what the client requests while its window is in the tray, by comparing the service's
 * record of requests before and after the window is opened. `recordRequests` marks a starting
 * point in that record, so it has to be called before the action whose requests matter. Checks
 * that nothing was requested come after a wait for another request, which proves that the client
 * was active.
 */
import { expect } from 'vitest'
import { test, until } from './harness'
import type { Client } from './harness'

/** Records the paths of all requests from now on. */
async function recordRequests({ service }: Client) {
  const all = async () => (await service.requests()).map(({ path }) => path)
  // Taken once, as the number of older requests to leave out. This works as long as the service
  // only adds to its record.
  const before = (await all()).length
  const paths = async () => (await all()).slice(before)
  return {
    paths,
    // Counts exact matches since the recording began, so `times` is a total: 2 means two
    // altogether, not two more.
    waitFor: (path: string, times = 1) =>
      until(path, async () => (await paths()).filter((each) => each === path).length >= times),
  }
}
const LISTS = ['/api/hub/inbox/folded', '/api/hub/inbox/classes']

test('a window that is closed to the tray loads no lists until it is opened again', async ({
  client,
}) => {
  await client.login('顾明岩')
  const beforeClosing = await recordRequests(client)
  const main = await client.openScreen('messages/received')
  for (const path of LISTS) await beforeClosing.waitFor(path)
  await main.locator('[id^=msg-]').first().waitFor()
  await client.closeWindow(main)
  await until('the window to hide', async () => !(await client.isShown(main)))

  const afterClosing = await recordRequests(client)
  // The second round gives any list request set off by the first one time to appear before the
  // check below.
  for (const times of [1, 2]) {
    await client.service.remind({ title: `第 ${times} 条` })
    await main.evaluate(() => mv.pollNow())
    await afterClosing.waitFor('/api/plan/todo/data-rev', times)
  }
  expect((await afterClosing.paths()).filter((path) => LISTS.includes(path))).toEqual([])
  await client.startSecondInstance()
  await main.getByText('第 2 条').first().waitFor()
  // Sorted because the two lists may be requested in either order. Equality also means that each
  // is loaded just once, although two reminders came in.
  await expect
    .poll(async () => (await afterClosing.paths()).filter((path) => LISTS.includes(path)).sort())
    .toEqual([...LISTS].sort())
})

test('a client that starts in the tray loads its first screen only when the window is opened, and shows the install dialog that the tray has asked for', async ({
  client,
}) => {
  await client.login('顾明岩')
  await client.end()
  // Starts while no client is running, so the record holds the restarted client's requests from
  // its very first one.
  const requests = await recordRequests(client)
  await client.restart('--hidden')
  await requests.waitFor('/api/plan/todo/data-rev')
  await requests.waitFor('/api/client/entries')
  // Checked only after the two requests above, when the client has evidently started.
  expect((await requests.paths()).filter((path) => path.startsWith('/api/home/'))).toEqual([])

  await client.tray().choose('打开 Pixora 澜图工坊客户端')
  const main = await client.window('main')
  await until('the home page', () => main.url().endsWith('#/oa/workbench/1'))
  await requests.waitFor('/api/home/today')
  await main.getByRole('dialog').getByText('请先安装 Pixora 澜图工坊客户端').waitFor()
})
