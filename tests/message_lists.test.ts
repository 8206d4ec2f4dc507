/*
 * Tests the screens for messages with reminders that are created through `client.service.remind`.
 * Reminders sent before a screen opens are loaded with it, while one sent to an open screen needs
 * `mv.pollNow` to appear at once.
 */
import { expect } from 'vitest'
import { test } from './harness'

test('on the screen for nudges (催办), a boss can nudge again, mark a reminder as read and open a task', async ({
  client,
}) => {
  await client.login('顾明岩')
  const main = await client.openScreen('messages/nudges')
  const rows = main.locator('tbody tr')
  const free = main.locator('button:enabled', { hasText: '再次催办' })
  // Keeps the title as text, because a locator is evaluated anew at each use. One that depends on
  // an enabled button could point to another row after the nudge.
  const title = await rows.filter({ has: free }).first().locator('.td-ellipsis').first().innerText()
  const row = rows.filter({ hasText: title })
  await row.getByText('催 0 次').waitFor()
  await row.getByRole('button', { name: '再次催办' }).click()
  await main.getByText('已再次催办').waitFor()
  await row.getByText('催 1 次').waitFor()

  // Marking a reminder as read must not load the task again.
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
  // The title in the list has a prefix that the heading of the task lacks: `某某没按时办：补货` becomes
  // `补货`.
  await main.getByRole('heading', { name: title.replace(/^.*没按时办：/, '') }).waitFor()
})

test('the data status screen marks reminders about a stopped data source as read one at a time', async ({
  client,
}) => {
  const main = await client.login('程小溪')
  // Takes the shop from the first light that the service reports, so that the reminders below
  // belong to a shop it knows.
  const [shop_code, shop_name] = await main.evaluate(async () => {
    const { data } = await mv.api({ method: 'GET', path: '/api/home/today' })
    const { lights } = (data as { lights: { data: { lights: Record<string, string>[] } } }).lights
      .data
    return [lights[0]?.shop_code, lights[0]?.shop_name]
  })
  const title = '库存又停了'
  const about = { category: 'data_stale', domain: 'data', shop_code, shop_name }
  await client.service.remind({ person: 'operator', title: '库存停过一次', ...about })
  // Sent last, so this reminder comes first in the preview, and the older one follows once it is
  // read.
  await client.service.remind({ person: 'operator', title, ...about })
  await client.openScreen('messages/data_status')
  await main.getByRole('region', { name: '按公司筛选' }).getByText(String(shop_name)).click()
  const row = main.locator('tbody tr').filter({ hasText: '库存' })
  await row.click()
  const preview = main.getByRole('region', { name: '缺数明细' })
  await preview.getByText(title).waitFor()
  await row.getByRole('button', { name: '标为已读' }).click()
  await main.getByText('已标为已读').waitFor()
  // A second click must not mark the next reminder, which the user has not seen yet.
  await row.getByText('已读').waitFor()
  // Presses again at the place of the last click, like a user who clicks twice. A button for the
  // older reminder that was already there would take this click.
  await main.mouse.down()
  await main.mouse.up()
  await preview.getByText('库存停过一次').waitFor()
  // With the pointer moved away, the button must come back for the older reminder, which shows
  // that it is still unread.
  await main.mouse.move(0, 0)
  await row.getByRole('button', { name: '标为已读' }).waitFor()
})

test('an alert that was merged into a system notice can be turned into a task', async ({
  client,
}) => {
  // Sends two alerts, as the service stand-in merges no further alerts into every fourth one.
  const alarm = { category: 'monitor_alert', title: '同步慢了', count: 2 }
  await client.service.remind({ person: 'boss', ...alarm })
  await client.login('顾明岩')
  const main = await client.openScreen('messages/system')
  const row = main.locator('tbody tr').filter({ hasText: alarm.title })
  await row.getByRole('button', { name: '展开同类' }).first().click()
  const same = main.getByRole('dialog', { name: '这条消息背后的同类提醒' })
  await same.getByText('同类第 1 条').waitFor()
  await same.getByRole('button', { name: '转日程 / 待办' }).click()
  await main.getByRole('dialog', { name: '转成日程 / 待办' }).getByText('转待办').click()
  await main.getByRole('button', { name: '确定' }).click()
  await main.getByText(/^已转成待办 T-\d+/).waitFor()
  // The dialog with the merged alerts is still open and must show the new state without being
  // opened again.
  await same.locator('tbody').getByText('已处理').waitFor()
})
