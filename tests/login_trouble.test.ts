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

test('who has to log in again finds the form that they were writing, somebody else does not', async ({
  client,
}) => {
  const main = await client.login('顾明岩')
  const form = main.getByRole('dialog', { name: '新建计划' })
  const title = form.getByLabel('计划标题')
  async function expire() {
    await client.service.expireLogins()
    await main.evaluate(() => mv.api({ method: 'GET', path: '/api/hub/inbox' }))
    await main.getByText('登录已过期，请重新登录').waitFor()
  }
  async function logInAs(name: string) {
    await main.getByRole('button', { name: '登录', exact: true }).click()
    const tab = await client.tab('/sso/login')
    await tab.getByRole('button', { name }).click()
    await main.getByRole('button', { name: '账号菜单' }).waitFor({ state: 'attached' })
  }
  await client.openScreen('plans/schedule')
  await main.getByRole('button', { name: '新建日程' }).click()
  await title.fill('核对退款')
  await expire()
  expect(await form.isVisible()).toBe(false)
  await main.keyboard.press('Escape')

  await logInAs('顾明岩')
  await form.waitFor()
  expect(await title.inputValue()).toBe('核对退款')
  expect(await main.evaluate(() => location.hash)).toBe('#/oa/plans/0')

  await expire()
  await logInAs('程小溪')
  await form.waitFor({ state: 'detached' })
})
