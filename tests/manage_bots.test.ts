/*
 * Takes a user's own QQ bot from deletion through a new configuration to the connected state, and
 * follows its status in the user's row of the table.
 */
import { test } from './harness'

test('the user can delete their own QQ bot and configure a new one, which connects while the screen is open', async ({
  client,
}) => {
  await client.login('沈书岚')
  const main = await client.openScreen('manage/bots')
  const own = main.locator('tbody tr').filter({ hasText: '沈书岚' })
  await own.getByText('已绑定').waitFor()

  await main.getByRole('button', { name: '我的绑定' }).click()
  await main.getByRole('button', { name: '删除配置' }).click()
  await main.getByRole('button', { name: '确定删除' }).click()
  await main.getByText('还没配置你的专属 QQ 机器人').waitFor()

  await main.getByRole('button', { name: '配置我的机器人' }).click()
  await main.getByLabel('机器人密码').fill('geheim')
  await main.getByLabel('机器人编号').fill('00')
  // Enter doesn't save the half-typed number.
  await main.keyboard.press('Enter')
  // The focus is still in the field for the number, so this turns `00` into the `0012` expected
  // below.
  await main.keyboard.type('12')
  await main.getByRole('button', { name: '保存' }).click()
  await main.getByText('机器人配置已保存').waitFor()
  await own.getByText('编号 0012').waitFor()
  await own.getByText('未绑定').waitFor()

  // From now on the service reports the bot as connected, and `pollNow` makes the client ask at
  // once.
  await client.service.fault({ method: 'GET', path: '/api/qq/binding', body: { bound: true } })
  await main.evaluate(() => mv.pollNow())
  await own.getByText('已绑定').waitFor()
})
