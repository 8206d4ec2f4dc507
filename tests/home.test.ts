import { expect } from 'vitest'
import { test } from './harness'

test('the home page follows the day and the inbox, and leads to both', async ({ client }) => {
  const main = await client.login('程小溪')
  const plan = main.getByRole('region', { name: '今日日程' })
  const item = plan.getByRole('button', { name: '和仓库核对缺货清单' })
  await item.waitFor()

  await main.getByRole('button', { name: '待办提醒' }).click()
  const drawer = main.getByRole('dialog', { name: '今天要处理的事' })
  await drawer.getByRole('checkbox', { name: '标记为已完成：和仓库核对缺货清单' }).check()
  await item.getByText('已完成').waitFor()
  await main.keyboard.press('Escape')

  await client.service.remind({ person: 'operator', title: '两笔订单快超时', source: 'fenxi' })
  await main.evaluate(() => mv.pollNow())
  const reminder = main
    .getByRole('region', { name: '最近提醒' })
    .getByRole('button', { name: '两笔订单快超时' })
  await reminder.getByText('未读').waitFor()
  await reminder.click()
  expect(await main.evaluate(() => location.hash)).toBe('#/oa/messages/0')
})
