/*
 * Tests what the client does when a login is refused or expires during use. Most of the work is
 * done by `client.service`, which drops the logins or injects faults; a request from the client
 * then runs into the expired login. The tests check what becomes of the screen, of typed text and
 * of open forms, and log in again through the `/sso/login` tab where the recovery matters.
 */
import { expect } from 'vitest'
import { test, until } from './harness'
import { clickToClose } from './mouse'

test('a refused login shows a message, and the next attempt succeeds', async ({ client }) => {
  // `times: 1` limits the fault to one token request, so the second attempt below gets a normal
  // answer.
  await client.service.fault({ path: '/api/auth/token', status: 400, times: 1 })
  const main = await client.window('main')
  await main.getByRole('button', { name: '登录', exact: true }).click()
  const tab = await client.tab('/sso/login')
  await tab.getByRole('button', { name: '顾明岩' }).click()
  await main.getByText('没有登录成功：请重新点一次登录').waitFor()
  // With the first tab closed, the `/sso/login` tab found below is the one that the second attempt
  // has opened.
  await tab.close()

  await main.getByRole('button', { name: '重新登录' }).click()
  await (await client.tab('/sso/login')).getByRole('button', { name: '顾明岩' }).click()
  await main.getByRole('button', { name: '账号菜单' }).waitFor()
})

test('when the login expires, the login page opens and the tray shows a notification', async ({
  client,
}) => {
  const main = await client.login('顾明岩')
  await client.service.expireLogins()
  // The answer isn't used. The request is there to make the client notice that its login is no
  // longer accepted.
  await main.evaluate(() => mv.api({ method: 'GET', path: '/api/hub/inbox' }))
  await main.getByRole('button', { name: '登录', exact: true }).waitFor()
  await expect.poll(client.tray().balloons).toContainEqual(expect.stringContaining('登录已过期'))
})

test('text that is being typed when the login expires is kept, and its field is focused after the next login', async ({
  client,
}) => {
  const main = await client.login('顾明岩')
  await client.openScreen('assistant/thread')
  const box = main.getByRole('textbox', { name: '问题' })
  await box.click()
  await main.keyboard.type('last')
  await client.service.expireLogins()
  await main.evaluate(() => mv.api({ method: 'GET', path: '/api/hub/inbox' }))
  const status = main.locator('.login [role="status"]')
  await status.getByText('登录已过期，请重新登录').waitFor()
  await main.getByRole('button', { name: '登录', exact: true }).click()
  await (await client.tab('/sso/login')).getByRole('button', { name: '顾明岩' }).click()
  await box.waitFor()
  // Typed without a click into the box, so the text arrives only if the client has restored the
  // focus, with the caret after `last`.
  await main.keyboard.type(' week')
  expect(await box.inputValue()).toBe('last week')
})

test('a new login waits until the account can be loaded, and then removes the message about the expired login', async ({
  client,
}) => {
  await client.login('沈书岚')
  const main = await client.openScreen('tasks/my_lists')
  const status = main.locator('.login [role="status"]')
  // Ends while the browser part is done but the account can't be read, so the fault for
  // `/api/auth/me` has to be set before the call.
  async function logIn() {
    await status.getByText('登录已过期，请重新登录').waitFor()
    await main.getByRole('button', { name: '登录', exact: true }).click()
    await (await client.tab('/sso/login')).getByRole('button', { name: '沈书岚' }).click()
    await status.getByText('浏览器登录已完成，正在读取账号').waitFor()
    await main.getByText('账号信息暂时读不到，会自动再试').waitFor()
  }
  // Holds the request that the choice of a company causes, so that it is still pending when the
  // logins expire. The wait for `heldCount` makes sure that it has reached the service by then.
  await client.service.fault({ path: '/api/plan/theme-lists', held: true })
  await main.getByRole('banner').getByText('全部公司').click()
  await main.getByRole('option', { name: '素岩' }).click()
  await until('the request for the lists', client.service.heldCount)
  await client.service.expireLogins()
  await client.service.clearFaults()
  // Without `times`, the fault lasts until `clearFaults` and so covers both calls of `logIn`.
  await client.service.fault({ path: '/api/auth/me', status: 500 })
  await logIn()
  // Cancelling must bring back the message about the expired login, as the second `logIn` starts
  // by waiting for it.
  await main.getByRole('button', { name: '取消登录' }).click()
  await logIn()
  await client.service.clearFaults()
  await main
    .getByRole('banner')
    .getByText(/截至 \d{4}/)
    .waitFor()
  // `count` doesn't wait, so this check comes after the text in the top bar has shown that the
  // account is in use again.
  expect(await main.getByText('登录已过期').count()).toBe(0)
})

test("the assistant's own window hides its content when the login expires, and can still be closed", async ({
  client,
}) => {
  const main = await client.login('顾明岩')
  await client.openScreen('assistant/thread')
  await main.getByRole('button', { name: '在单独窗口打开' }).click()
  const aiWindow = await client.window('ai_window')
  const box = aiWindow.getByRole('textbox', { name: '问题' })
  await box.fill('还没问完')
  const closing = aiWindow.getByRole('dialog', { name: '放弃填写的内容？' })

  await client.service.expireLogins()
  await main.evaluate(() => mv.pollNow())
  await aiWindow.getByText('登录已失效，请回主窗口重新登录').waitFor()
  await expect.poll(() => aiWindow.title()).toBe('AI经营助手')
  expect(await box.isVisible()).toBe(false)
  // The text in the box is hidden but not discarded, so closing still asks first. Escape keeps the
  // window open, and the second `closeWindow` has to ask again.
  await client.closeWindow(aiWindow)
  await closing.waitFor()
  await aiWindow.keyboard.press('Escape')
  await closing.waitFor({ state: 'detached' })
  await client.closeWindow(aiWindow)
  await clickToClose(closing.getByRole('button', { name: '放弃' }))
  await until('the window to close', () => !client.hasWindow('ai_window'))
})

test('a half-written form is restored if the same user logs in again after an expired login, but not for another user', async ({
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
  await form.getByLabel('开始时间').fill('930')
  // No separate request this time: saving the form is what runs into the expired login, and the
  // form must survive that.
  await client.service.expireLogins()
  await form.getByRole('button', { name: '保存' }).click()
  await main.getByText('登录已过期，请重新登录').waitFor()
  expect(await form.isVisible()).toBe(false)
  // Escape normally closes a dialog. The form is only hidden at this point, and the key must not
  // discard it, as the check after the login shows.
  await main.keyboard.press('Escape')
  await main.locator('.login button:focus').waitFor()

  await logInAs('顾明岩')
  await form.waitFor()
  expect(await title.inputValue()).toBe('核对退款')
  await form.getByText('刚才登录过期，请再试一次').waitFor()
  expect(await main.evaluate(() => location.hash)).toBe('#/oa/plans/0')

  await expire()
  // The restored form is still open when the login expires again, so there is something to discard
  // when another user logs in.
  await logInAs('程小溪')
  await form.waitFor({ state: 'detached' })
})
