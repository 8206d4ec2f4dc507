/*
 * Checks that text typed into a form survives whatever may interrupt it: the mouse's back button,
 * an expired login, the tray menu, logging out, quitting, and a save that fails after the form was
 * closed. Most tests fill in a form, interrupt it and then read the field again or answer the
 * question about discarding it. `closeWhileSaving` leaves a request pending, and the later
 * `clearFaults` decides when it fails, so the steps between the two run while the outcome is open.
 * The last test covers how date and time fields select their value on a click.
 */
import type { Locator, Page } from 'playwright-core'
import { expect } from 'vitest'
import { test } from './harness'
import type { Client } from './harness'
import { aim, mouseOn } from './mouse'

/** Clicks the mouse's back or forward button, which Playwright doesn't support. */
async function sideButton(page: Page, button: 'back' | 'forward') {
  // The events go through the DevTools protocol, as a press followed by a release. The session is
  // only needed for these two and is detached afterwards.
  const devtools = await page.context().newCDPSession(page)
  for (const type of ['mousePressed', 'mouseReleased'] as const)
    await devtools.send('Input.dispatchMouseEvent', { type, button, clickCount: 1, x: 9, y: 9 })
  await devtools.detach()
}

test("the mouse's back button asks before it leaves a half-written form, and does nothing on the login page or while a dialog asks for confirmation", async ({
  client,
}) => {
  const main = await client.login('顾明岩')
  const address = () => main.evaluate(() => location.hash)
  // Opening two screens gives the history an entry to go back to. The steps back and forward
  // further down rely on this order.
  await client.openScreen('messages/received')
  await client.openScreen('plans/schedule')
  const form = main.getByRole('dialog', { name: '新建计划' })
  const question = main.getByRole('dialog', { name: '放弃填写的内容？' })
  await main.getByRole('button', { name: '新建日程' }).click()
  await form.getByLabel('计划标题').fill('核对退款')

  await sideButton(main, 'back')
  await question.waitFor()
  // The question is already open, so this second press must neither leave the form nor answer the
  // question.
  await sideButton(main, 'back')
  await question.getByRole('button', { name: '继续填写' }).click()
  await question.waitFor({ state: 'detached' })
  expect(await form.getByLabel('计划标题').inputValue()).toBe('核对退款')

  await client.service.expireLogins()
  // The client learns that the login has expired only from a request, so this sends one.
  await main.evaluate(() => mv.api({ method: 'GET', path: '/api/hub/inbox' }))
  await main.getByText('登录已过期，请重新登录').waitFor()
  // Pressed on the login page, where it must have no effect: after the login, the form and its
  // address must still be there.
  await sideButton(main, 'back')
  await main.getByRole('button', { name: '登录', exact: true }).click()
  await (await client.tab('/sso/login')).getByRole('button', { name: '顾明岩' }).click()
  await form.waitFor()
  expect(await address()).toBe('#/oa/plans/0')

  // The form still holds text, so it asks again. Discarding it lets the step back go through, and
  // the forward button then returns to the schedule.
  await sideButton(main, 'back')
  await question.getByRole('button', { name: '放弃' }).click()
  await expect.poll(address).toBe('#/oa/messages/0')
  await sideButton(main, 'forward')
  await expect.poll(address).toBe('#/oa/plans/0')

  await client.openScreen('assistant/thread')
  await main.getByRole('button', { name: '清空全部我的对话' }).click()
  const deleting = main.getByRole('dialog')
  await deleting.waitFor()
  // The dialog must still be there for 取消, and the address must still be that of the assistant.
  await sideButton(main, 'back')
  await deleting.getByRole('button', { name: '取消' }).click()
  await deleting.waitFor({ state: 'detached' })
  expect(await address()).toContain('assistant')
})

test('a page that the tray opens while a form already asks whether to discard the input waits for that answer', async ({
  client,
}) => {
  await client.login('顾明岩')
  const main = await client.openScreen('plans/schedule')
  const question = main.getByRole('dialog', { name: '放弃填写的内容？' })
  await main.getByRole('button', { name: '新建日程' }).click()
  await main.getByRole('dialog').getByLabel('计划标题').fill('核对退款')
  // Brings up the question first, so that the tray's request arrives while it is waiting for an
  // answer.
  await main.keyboard.press('Escape')
  await question.waitFor()
  await client.tray().choose(/^消息中心/)
  await question.getByRole('button', { name: '放弃' }).click()
  await main.getByRole('heading', { level: 1, name: '收到的提醒' }).waitFor()
  // The one answer covers both, so no second question may stay open over the new page.
  await question.waitFor({ state: 'detached' })
})

/** Saves a form and closes it while the request is held. The request fails on `clearFaults`. */
async function closeWhileSaving(client: Client, path: string, form: Locator, save: string) {
  // Set before the click, or the request could get through. Only POST requests are held, so lists
  // read from the same path still load.
  await client.service.fault({ path, method: 'POST', held: true, status: 500 })
  await form.getByRole('button', { name: save }).click()
  await form.getByRole('button', { name: '取消' }).click()
  await form.waitFor({ state: 'detached' })
}

test('a form that was closed while saving is offered again on another screen if saving fails, and can be saved there', async ({
  client,
}) => {
  const main = await client.login('沈书岚')
  await client.openScreen('team/acceptance')
  const form = main.locator('.td-dialog:visible')
  await main.locator('tbody .td-what').first().click()
  await main.locator('.nonmodal-drawer').getByRole('button', { name: '退回' }).click()
  await form.getByRole('textbox').fill('少一张改后的截图')
  await closeWhileSaving(client, '/api/plan/todo/*/reject', form, '确认')

  await client.openScreen('plans/schedule')
  await client.service.clearFaults()
  const notice = main.locator('.failed-forms')
  await notice.waitFor()
  // The failed form is only offered in the notice and must not open by itself over another screen.
  expect(await form.count()).toBe(0)
  await notice.getByRole('button', { name: '继续填写' }).click()
  await form.getByText('办理没成功').waitFor()
  await notice.waitFor({ state: 'detached' })
  expect(await form.getByRole('textbox').inputValue()).toBe('少一张改后的截图')
  // The fault is gone by now, so the same form can be sent from a screen other than its own.
  await form.getByRole('button', { name: '确认' }).click()
  await main.getByText('已退回', { exact: true }).waitFor()
  await form.waitFor({ state: 'detached' })
})

test('a form that was closed while saving is not lost by logging out or quitting, and can be reopened or discarded below the screens if saving fails', async ({
  client,
}) => {
  const main = await client.login('顾明岩')
  const form = main.getByRole('dialog', { name: '新建计划' })
  const notice = main.locator('.failed-forms').getByRole('alert')
  const question = main.getByRole('dialog', { name: '放弃填写的内容？' })
  // `unsent` is the reason that the question must give. It differs between a form that is open or
  // still being saved and one whose saving has failed.
  const stay = async (unsent: string) => {
    await question.getByText(unsent).waitFor()
    await question.getByRole('button', { name: '继续填写' }).click()
    await question.waitFor({ state: 'detached' })
  }
  const logOut = async () => {
    await main.getByRole('button', { name: '账号菜单' }).click()
    await main.getByRole('button', { name: '退出登录' }).click()
  }
  await client.openScreen('plans/schedule')
  await main.getByRole('button', { name: '新建日程' }).click()
  await form.getByLabel('计划标题').fill('核对退款')
  await form.getByLabel('开始时间').fill('930')
  await client.tray().choose(/^退出/)
  await stay('还没保存的表单')
  await closeWhileSaving(client, '/api/plan/tasks', form, '保存')
  // The form is closed but its request is still pending, so logging out must ask just as it would
  // for an open form.
  await logOut()
  await stay('还没保存的表单')

  await client.openScreen('assistant/thread')
  const box = main.getByRole('textbox', { name: '问题' })
  await box.click()
  await main.keyboard.type('last week ')
  // The save fails between two pieces of typing. The keys go to whatever has the focus, so the
  // complete sentence in the box shows that the notice didn't take it.
  await client.service.clearFaults()
  await notice.getByText('新建计划 · 核对退款').waitFor()
  await main.keyboard.type('or the one before')
  expect(await box.inputValue()).toBe('last week or the one before')
  const boxPlace = await box.boundingBox()
  const noticePlace = await notice.boundingBox()
  // The notice must start below the lower edge of the box: with a box at 600 that is 40 high,
  // below 640. If either place is missing, the comparison fails.
  expect(noticePlace?.y).toBeGreaterThan((boxPlace?.y ?? NaN) + (boxPlace?.height ?? NaN))
  // Emptied so that the failed form is the only unsent input left when logging out.
  await box.fill('')
  await logOut()
  await stay('没保存成的表单')

  await notice.getByRole('button', { name: '继续填写' }).click()
  expect(await form.getByLabel('计划标题').inputValue()).toBe('核对退款')
  // Fails a second time after being reopened, so that discarding can be tried as well.
  await closeWhileSaving(client, '/api/plan/tasks', form, '保存')
  await client.service.clearFaults()
  await notice.getByRole('button', { name: '放弃' }).click()
  await notice.waitFor({ state: 'detached' })
  expect(await form.count()).toBe(0)
})

test('an item that is saved only after its screen was left and reopened appears in the list', async ({
  client,
}) => {
  const main = await client.login('程小溪')
  await client.openScreen('assistant/questions')
  await main.getByRole('button', { name: '新建' }).click()
  const form = main.getByRole('dialog', { name: '新建定时问题' })
  await form.getByLabel('问题').fill('本周新增客户')
  // Held without an error status, so `clearFaults` lets this request succeed instead of failing.
  await client.service.fault({ path: '/api/ai/v2/schedule', method: 'POST', held: true })
  await form.getByRole('button', { name: '保存' }).click()
  await form.getByRole('button', { name: '先不建' }).click()
  await form.waitFor({ state: 'detached' })

  await client.openScreen('plans/schedule')
  await client.openScreen('assistant/questions')
  // Row 0 is the header, so row 1 means that the list has loaded. Only then is the save released,
  // and the new item has to join a list that is already on the screen.
  await main.getByRole('row').nth(1).waitFor()
  await client.service.clearFaults()
  await main.getByRole('row', { name: '本周新增客户' }).waitFor()
})

test('the first click into a date or time field selects its value, and the second one sets the caret', async ({
  client,
}) => {
  await client.login('程小溪')
  const main = await client.openScreen('plans/schedule')
  const mouse = mouseOn(main)
  await main.getByRole('button', { name: '新建日程' }).click()
  const form = main.getByRole('dialog', { name: '新建计划' })
  const day = form.getByRole('textbox', { name: '日期' })
  const start = form.getByLabel('开始时间')
  const title = form.getByLabel('计划标题')
  // Clicking the title afterwards takes the focus out of the field, which makes it interpret what
  // was typed. The text replaces the old value only if the click before it had selected that
  // value.
  const type = async (text: string) => {
    await main.keyboard.type(text)
    await mouse.click(title)
  }

  await mouse.click(day)
  await type('1-20')
  // Only month and day are compared, as the typed text leaves out the year.
  await expect.poll(() => day.inputValue()).toMatch(/-01-20$/)
  await mouse.click(day)
  // There is no month 13, so the field reports that it can't read the text. The next entry must
  // then replace these leftovers completely.
  await main.keyboard.type('13-45')
  await main.keyboard.press('Enter')
  await form.getByText('没看懂').waitFor()
  await mouse.click(day)
  await type('2-3')
  await expect.poll(() => day.inputValue()).toMatch(/-02-03$/)
  await mouse.click(day, 2)
  await type('3月5号')
  await expect.poll(() => day.inputValue()).toMatch(/-03-05$/)
  await mouse.click(day)
  await form.getByRole('gridcell', { name: '17', exact: true }).click()
  // After a day was chosen in the calendar, a click must count as the first one again and select
  // the value.
  await mouse.click(day)
  await type('3-20')
  await expect.poll(() => day.inputValue()).toMatch(/-03-20$/)

  await mouse.click(start)
  await mouse.click(main.getByRole('option', { name: '14:30' }))
  await mouse.click(start)
  await type('930')
  await expect.poll(() => start.inputValue()).toBe('09:30')
  await mouse.click(start)
  await mouse.click(start)
  const selected = () => main.evaluate(() => String(getSelection()))
  // The second click has set the caret, so nothing is selected any more.
  expect(await selected()).toBe('')
  // A click during which the mouse moves by 3 px still selects the whole value. Of the three start
  // positions, one makes the mouse cross from one digit to the next.
  const { x, y } = await aim(start)
  // `aim` gives the middle of the field, so half the width leads to its left edge. With a middle
  // of 300 and a width of 120, the edge is 240 and the first drag runs from 242 to 245.
  const left = x - ((await start.boundingBox())?.width ?? 0) / 2
  for (const from of [2, 5, 8]) {
    // Takes the focus away, so that each drag is a first click into the field again.
    await mouse.click(title)
    await main.mouse.move(left + from, y)
    await main.mouse.down()
    await main.mouse.move(left + from + 3, y)
    await main.mouse.up()
    expect(await selected()).toBe('09:30')
  }
})
