/*
 * Checks that the home page keeps up with changes made elsewhere and copes with a failed reload.
 * Operators complete a plan item in the drawer and receive a reminder, while administrators look
 * into undelivered reminders, switch to a boss's view and export the log. `mv.pollNow` triggers an
 * update at once, so the tests needn't wait for the next one.
 */
import { expect } from 'vitest'
import { test } from './harness'

test('the home page updates when a plan item is completed or a reminder arrives, and opens the reminder', async ({
  client,
}) => {
  const main = await client.login('程小溪')
  const plan = main.getByRole('region', { name: '今日日程' })
  const item = plan.getByRole('button', { name: '和仓库核对缺货清单' })
  await item.waitFor()

  await main.getByRole('button', { name: '待办提醒' }).click()
  const drawer = main.getByRole('dialog', { name: '今天要处理的事' })
  // Completed in the drawer, while the next line watches the same item in the plan on the page
  // behind it.
  await drawer.getByRole('checkbox', { name: '标记为已完成：和仓库核对缺货清单' }).check()
  await item.getByText('已完成').waitFor()
  await main.keyboard.press('Escape')
  // The button that opened the drawer is focused again, but shows no tooltip over the tabs below.
  await drawer.waitFor({ state: 'hidden' })
  expect(await main.getByRole('tooltip').count()).toBe(0)

  await client.service.remind({ person: 'operator', title: '两笔订单快超时', source: 'fenxi' })
  await main.evaluate(() => mv.pollNow())
  const reminder = main
    .getByRole('region', { name: '最近提醒' })
    .getByRole('button', { name: '两笔订单快超时' })
  await reminder.getByText('未读').waitFor()
  await reminder.click()
  await expect.poll(() => main.evaluate(() => location.hash)).toBe('#/oa/messages/0')
})

test('an administrator can open the details of undelivered reminders from the home page, and view the client as a boss', async ({
  client,
}) => {
  const main = await client.login('周予安')
  await main.getByRole('button', { name: '工作首页' }).click()
  const delivery = main.getByRole('region', { name: '投递' })
  await delivery.getByRole('button', { name: '查看' }).click()
  const details = main.getByRole('dialog', { name: '系统事项详情' })
  await details.getByText('企业微信没有绑定').waitFor()
  await main.keyboard.press('Escape')

  await main.getByText('请选择只读视角').click()
  await main.getByRole('option', { name: '素岩 · 老板' }).click()
  // Waits for the reload from before the click, as the page could otherwise have loaded before
  // anyone listens.
  const reloaded = main.waitForEvent('load')
  await main.getByRole('button', { name: '进入只读视角' }).click()
  await reloaded
  await main.getByRole('heading', { name: '老板工作台' }).waitFor()
  const create = main.getByRole('button', { name: '新建日程' })
  expect(await create.isEnabled()).toBe(true)
})

test("an administrator's home page keeps its data when a reload fails, leaves details open during the next reload, and exports the log", async ({
  client,
}) => {
  const main = await client.login('周予安')
  await main.getByRole('button', { name: '工作首页' }).click()
  const delivery = main.getByRole('region', { name: '投递' })
  await delivery.getByText('需核对').waitFor()
  // Fails one of the page's requests after the first load, so there is older data to keep.
  await client.service.fault({ path: '/api/admin/hub/quarantine', status: 403 })
  await main.getByRole('button', { name: '重新检查' }).click()
  await main.getByText('投递：没有权限查看').waitFor()
  const outdatedNote = delivery.getByText('没有更新：没有权限查看')
  await outdatedNote.waitFor()

  await delivery.getByRole('button', { name: '查看' }).click()
  const details = main.getByRole('dialog', { name: '系统事项详情' })
  // The details still open from the data of the first load, although the reload was refused.
  await details.getByText('企业微信没有绑定').waitFor()
  await client.service.clearFaults()
  await main.evaluate(() => mv.pollNow())
  // The note disappears once the reload has succeeded, so the next check sees the dialog after its
  // data was replaced.
  await outdatedNote.waitFor({ state: 'hidden' })
  await details.getByText('企业微信没有绑定').waitFor()
  await main.keyboard.press('Escape')

  await main.getByRole('button', { name: '导出日志' }).click()
  const sheet = await client.download(/操作日志_\d{4}-\d\d-\d\d_最近20条\.csv/)
  expect(sheet).toContain('"系统","系统","')
})
