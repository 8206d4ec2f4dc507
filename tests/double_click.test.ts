/*
 * Drives the client with a simulated mouse to check when a click may take effect after the screen
 * has changed under the pointer. Each test aims at a button, lets the content move or change, and
 * then looks at the outcome: remaining rows, write requests, the address, toasts or an open
 * window. The second click of a double click must not hit a control that has newly taken the place
 * of the first, but a separate click at a resting pointer must work, and so must closing two
 * toasts in a row.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { TIMEOUT_MS, test, until } from './harness'
import { aim, mouseOn } from './mouse'

/** The rows of a table, without those that are greyed out because they have been removed. */
const rows = (main: Page) => main.locator('tbody tr[data-index]:not([inert])')

test('the second click of a double click does nothing if the first one has changed what is under the pointer', async ({
  client,
}) => {
  const main = await client.login('程小溪')
  const mouse = mouseOn(main)
  // Counts the requests other than GET to the plan API so far. The test compares two readings, so
  // earlier writes don't matter.
  const writes = async () =>
    (await client.service.requests()).filter(
      ({ method, path }) => method !== 'GET' && path.startsWith('/api/plan/'),
    ).length

  await client.openScreen('settings/preferences')
  // The button has to be on the screen before the double click, or the check for its toast below
  // would prove nothing.
  await main.getByRole('button', { name: '恢复默认' }).waitFor()
  await mouse.click(main.getByRole('button', { name: '知道了' }), 2)

  await client.openScreen('plans/schedule')
  expect(await main.getByText('已恢复默认偏好').count()).toBe(0)
  await main.getByRole('button', { name: /^近一年逾期/ }).click()
  const done = rows(main).getByRole('button', { name: '完成' })
  await done.first().waitFor()
  const overdue = await rows(main).count()
  const before = await writes()
  await mouse.click(done.first(), 2)
  // With 5 overdue rows this waits for 4. Rows that are being removed are inert and no longer
  // counted.
  await expect.poll(() => rows(main).count(), TIMEOUT_MS).toBe(overdue - 1)
  // Catches a second completion even if its row is still in the table: two writes would give
  // `before + 2`.
  expect(await writes()).toBe(before + 1)

  await rows(main).first().click()
  const drawer = main.locator('.nonmodal-drawer')
  await mouse.click(drawer.getByRole('button', { name: '关闭' }).first(), 2)
  await drawer.waitFor({ state: 'detached' })
  // The address is unchanged, so the second click has opened nothing that lay behind the drawer.
  expect(await main.evaluate(() => location.hash)).toBe('#/oa/plans/0')
})

test("double-clicking 发送 sends the question, and the second click doesn't stop the answer", async ({
  client,
}) => {
  const main = await client.login('顾明岩')
  const mouse = mouseOn(main)
  await client.openScreen('assistant/thread')
  const box = main.getByRole('textbox', { name: '问题' })
  const stop = main.getByRole('button', { name: '停止生成' })
  // The note about a stopped answer stays in the thread, so the first round expects 1 note and the
  // second round 2.
  for (const stopped of [1, 2]) {
    await box.fill('演示长文')
    await mouse.click(main.getByRole('button', { name: '发送' }), 2)
    await main.getByText('正在生成，可以先看下面').waitFor()
    // A single click, which finds this button only while the answer is still being generated.
    await mouse.click(stop)
    await expect.poll(() => main.getByText('已停止接收').count()).toBe(stopped)
  }
})

test('a button or toast that appears under a resting pointer reacts to the next click', async ({
  client,
}) => {
  const main = await client.login('程小溪')
  const mouse = mouseOn(main)
  // While the button is disabled, a notice above it can still appear or disappear and move it.
  const choose = main.getByRole('button', { name: '选文件上传', disabled: false })
  await client.openScreen('report/orders')
  for (let time = 0; time < 3; time += 1) {
    const spot = await aim(choose)
    await mouse.moveTo(spot)
    await client.openScreen('settings/preferences')
    await client.openScreen('report/orders')
    // The pointer hasn't moved since `moveTo`, so the button must be back at exactly the same spot
    // before the click.
    await expect.poll(() => aim(choose), TIMEOUT_MS).toEqual(spot)
    // Starts listening before the click, as the event could otherwise fire unnoticed.
    const chooser = main.waitForEvent('filechooser')
    await mouse.clickHere()
    await chooser
  }

  // A double click closes two toasts: the second toast moves up to the place of the first.
  await client.openScreen('plans/schedule')
  await main.getByText('登录成功').waitFor({ state: 'detached' })
  // Makes both actions below fail, which leaves two error toasts.
  await client.service.fault({ path: '/api/plan/*', method: 'POST', status: 500 })
  // Completed items have no such button.
  const open = rows(main).filter({ has: main.getByRole('button', { name: '完成' }) })
  await open.first().getByRole('button', { name: '完成' }).click()
  await open.first().hover()
  await open.first().getByRole('button', { name: '推迟' }).click()
  await main.getByRole('menuitem', { name: /^明天/ }).click()
  const toast = main.getByRole('alert').filter({ has: main.getByRole('button', { name: '关闭' }) })
  await toast.nth(1).waitFor()
  await mouse.click(toast.first().getByRole('button', { name: '关闭' }), 2)
  await expect.poll(() => toast.count()).toBe(0)
})

test('the buttons of the popup ignore the mouse right after the reminders in the popup have changed', async ({
  client,
}) => {
  await client.service.reset(0)
  await client.service.remind({ person: 'operator', title: '买家催发货', level: 'urgent' })
  const main = await client.login('程小溪')
  const popup = await client.window('popup')
  const mouse = mouseOn(popup)
  const gotItButton = popup.getByRole('button', { name: '我知道了' })
  const takesMouse = () =>
    gotItButton.evaluate((button) => getComputedStyle(button).pointerEvents !== 'none')
  // The buttons ignore the mouse during a CSS animation, which reduced motion must not shorten.
  await popup.emulateMedia({ reducedMotion: 'reduce' })
  await expect.poll(takesMouse, TIMEOUT_MS).toBe(true)

  const spot = await aim(gotItButton)
  await mouse.moveTo(spot)
  await client.service.remind({ person: 'operator', title: '平台要下架商品', level: 'urgent' })
  await main.evaluate(() => mv.pollNow())
  await popup.getByText('平台要下架商品').waitFor()
  await mouse.clickHere()
  // Read after the click: if the button still ignores the mouse now, it also did when the click
  // arrived.
  expect(await takesMouse()).toBe(false)
  expect(await popup.getByText('买家催发货').count()).toBe(1)
  await expect.poll(takesMouse, TIMEOUT_MS).toBe(true)

  // Opening and closing the snooze choices doesn't disable the buttons again.
  await mouse.click(popup.getByRole('button', { name: '稍后提醒' }))
  await mouse.click(popup.getByRole('button', { name: '返回' }))
  await mouse.click(popup.getByRole('button', { name: '稍后提醒' }))
  await popup.getByText('多久后再提醒').waitFor()
  await mouse.click(popup.getByRole('button', { name: '返回' }))
  await mouse.click(gotItButton)
  await until('the popup to close', () => !client.hasWindow('popup'))
})
