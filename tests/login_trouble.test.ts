import { expect } from 'vitest'
import { test } from './harness'

test('a refused login says so, and the next one succeeds', async ({ client }) => {
  await client.service.fault({ path: '/api/auth/token', status: 400, times: 1 })
  const main = await client.window('main')
  await main.getByRole('button', { name: '登录', exact: true }).click()
  const tab = await client.tab('/sso/login')
  await tab.getByRole('button', { name: '顾明岩' }).click()
  await main.getByText('没有登录成功：请重新点一次登录').waitFor()
  await tab.close()

  await main.getByRole('button', { name: '重新登录' }).click()
  await (await client.tab('/sso/login')).getByRole('button', { name: '顾明岩' }).click()
  await main.getByRole('button', { name: '账号菜单' }).waitFor()
})

test('a login that the service ends leads back to the login screen', async ({ client }) => {
  const main = await client.login('顾明岩')
  await client.service.expireLogins()
  await main.evaluate(() => mv.api({ method: 'GET', path: '/api/hub/inbox' }))
  await main.getByRole('button', { name: '登录', exact: true }).waitFor()
  await expect.poll(client.tray().balloons).toContainEqual(expect.stringContaining('登录已过期'))
})
