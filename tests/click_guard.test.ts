/*
 * Tests what a mouse press does when the content under it has just changed: a repeated press must
 * not hit what has taken the place of its target, while a press that is meant must still work.
 * `press` goes to a control and presses once or as often as told, and `pressHere` presses where
 * the mouse already rests. The tests bring about the change themselves, with faults, held
 * requests, new reminders or scripts in the page, so that it falls between two known steps.
 */
import type { Locator, Page } from 'playwright-core'
import { expect } from 'vitest'
import { TIMEOUT_MS, test, until } from './harness'
import { aim, mouseOn } from './mouse'
import { orderFiles } from './service'

const rows = (main: Page) => main.locator('tbody tr[data-index]')

test('pressing twice meets nothing that has come under the mouse since', async ({ client }) => {
  const main = await client.login('程小溪')
  const mouse = mouseOn(main)
  // Counts the requests that can change plans, so that a surplus one is noticed even if the list
  // looks right.
  const writes = async () =>
    (await client.service.requests()).filter(
      ({ method, path }) => method !== 'GET' && path.startsWith('/api/plan/'),
    ).length

  await client.openScreen('settings/preferences')
  const reset = main.getByRole('button', { name: '恢复默认' })
  await reset.waitFor()
  // 恢复默认 was awaited first because it is the button that the second press must not reach. Its
  // message is looked for below.
  await mouse.press(main.getByRole('button', { name: '知道了' }), 2)

  await client.openScreen('plans/schedule')
  expect(await main.getByText('已恢复默认偏好').count()).toBe(0)
  await main.getByRole('button', { name: /^近一年逾期/ }).click()
  const done = rows(main).getByRole('button', { name: '完成' })
  await done.first().waitFor()
  const late = await rows(main).count()
  const before = await writes()
  // Two presses may complete only one plan, so the list goes from `late` to `late - 1`. The single
  // press after `moveAway` takes it to `late - 2`, and the count of writes must have grown by
  // exactly 2.
  await mouse.press(done.first(), 2)
  await expect.poll(() => rows(main).count(), TIMEOUT_MS).toBe(late - 1)
  await mouse.moveAway()
  await mouse.press(done.first())
  await expect.poll(() => rows(main).count(), TIMEOUT_MS).toBe(late - 2)
  expect(await writes()).toBe(before + 2)

  await rows(main).first().click()
  const drawer = main.locator('.nonmodal-drawer')
  await mouse.press(drawer.getByRole('button', { name: '关闭' }).first(), 2)
  await drawer.waitFor({ state: 'detached' })
  expect(await main.evaluate(() => location.hash)).toBe('#/oa/plans/0')
})

test('a row that moves up as the mouse arrives is not taken for the one that was meant', async ({
  client,
}) => {
  const main = await client.login('程小溪')
  // The page itself moves them: an answer that came a moment later would prove nothing.
  await main.evaluate(() => {
    // The list starts 200px from the top, so 一 reaches from 200 to 240, 二 to 280 and 三 to 320. A
    // mouse on 二 is between 240 and 280, which is where 三 lies once 一 has gone.
    const rows = ['一', '二', '三'].map((name) => {
      const row = document.createElement('button')
      row.textContent = name
      row.style.cssText = 'display: block; width: 200px; height: 40px'
      row.onclick = () => (document.title = name)
      return row
    })
    const list = document.createElement('div')
    list.id = 'moving'
    list.style.cssText = 'position: fixed; z-index: 9999; inset: 200px auto auto 400px'
    list.append(...rows)
    document.body.append(list)
    rows[1]?.addEventListener('pointerenter', () => setTimeout(() => rows[0]?.remove(), 60), {
      once: true,
    })
  })
  const mouse = mouseOn(main)
  const moving = main.locator('#moving button')
  await mouse.moveTo(moving.nth(1))
  await main.waitForFunction(() => document.querySelectorAll('#moving button').length === 2)
  // The browser tells the mouse only with its next picture what has come under it.
  await main.waitForTimeout(50)
  await mouse.pressHere()
  // Each row writes its name into the title, so 三 would mean that the press took the row that slid
  // under the mouse. A new press aimed at 二, now the first row, must count.
  expect(await main.title()).not.toBe('三')
  await mouse.press(moving.first())
  expect(await main.title()).toBe('二')
})

test('a press that is meant is taken, whatever has just changed', async ({ client }) => {
  await client.service.refill(200)
  const main = await client.login('程小溪')
  const mouse = mouseOn(main)
  const button = (name: string | RegExp) => main.getByRole('button', { name })
  /** What comes right after a move belongs to that. */
  async function restOn(control: Locator) {
    await mouse.moveTo(control)
    await main.waitForTimeout(400)
  }

  // A pen, after a second press of the mouse that met nothing.
  await client.openScreen('settings/preferences')
  await button('恢复默认').waitFor()
  await mouse.press(button('知道了'), 2)
  const { x, y } = await aim(button('账号菜单'))
  // Playwright's mouse can't pose as a pen, so these events are sent through the DevTools
  // protocol.
  const devtools = await main.context().newCDPSession(main)
  const pen = { x, y, button: 'left', clickCount: 1, pointerType: 'pen' } as const
  await devtools.send('Input.dispatchMouseEvent', { type: 'mousePressed', ...pen })
  await devtools.send('Input.dispatchMouseEvent', { type: 'mouseReleased', ...pen })
  await button('退出登录').waitFor()
  await main.keyboard.press('Escape')

  // The cross of a toast that has come under the mouse.
  await client.openScreen('plans/schedule')
  await button(/^近一年逾期/).click()
  await client.service.fault({ path: '/api/plan/*', method: 'POST', status: 500 })
  const cross = main.getByRole('alert').getByRole('button', { name: '关闭' })
  // The cross moves up when what stands above it goes.
  await main.getByText('登录成功').waitFor({ state: 'detached' })
  // The first round moves the mouse to the cross, and the second presses where it was left;
  // `pressHere` is wrapped so as not to receive the locator. 完成 is pressed by keyboard to keep the
  // mouse in its place.
  for (const press of [mouse.press, () => mouse.pressHere()]) {
    await rows(main).getByRole('button', { name: '完成' }).first().press('Enter')
    await cross.waitFor()
    await press(cross)
    await cross.waitFor({ state: 'detached' })
  }
  await client.service.heal()

  // A button that goes on with the text.
  await client.openScreen('assistant/thread')
  await main.getByRole('textbox', { name: '问题' }).focus()
  // 发送 is disabled while the box is empty. The mouse already rests on it when the text arrives and
  // enables it.
  await restOn(button('发送'))
  await main.keyboard.insertText('演示长文')
  await button('发送').and(main.locator(':enabled')).waitFor()
  await mouse.pressHere()
  await button('停止生成').waitFor()

  // One whose count goes on.
  const upload = '/api/orderupload/upload'
  await client.openScreen('report/orders')
  await main.getByText('未上传').first().waitFor()
  // Of the three uploads, two fail at once and one is held, so the button first reads 2. `heal`
  // releases the third, which fails as well and makes it 3, but it is still the same button.
  await client.service.fault({ path: upload, status: 500, held: true, times: 1 })
  await client.service.fault({ path: upload, status: 500, times: 2 })
  await main.locator('input[type=file]').setInputFiles(orderFiles('一', '二', '三'))
  await restOn(button('全部重试（2）'))
  await client.service.heal()
  await button('全部重试（3）').waitFor()
  await mouse.pressHere()
  await button(/^全部重试/).waitFor({ state: 'detached' })

  // A row that the wheel has brought, on a page that came to it late.
  await client.openScreen('messages/received')
  const articles = main.locator('article')
  await restOn(articles.nth(2))
  // The wheel turns by the distance between these two, so the article at index 9 ends up where the
  // one at index 2 was, under the mouse.
  const [here, there] = await Promise.all([2, 9].map((at) => articles.nth(at).boundingBox()))
  await articles.nth(9).evaluate((row) => {
    row.id = 'brought'
    // The timer lets `evaluate` return before the loop blocks the page for 500 ms, so the wheel
    // turns while the page can't respond.
    setTimeout(() => {
      const end = performance.now() + 500
      while (performance.now() < end);
    })
  })
  await main.mouse.wheel(0, (there?.y ?? 0) - (here?.y ?? 0))
  await main.locator('#brought:hover').waitFor()
  await mouse.pressHere()
  await main.locator('#brought.selected').waitFor()
})

test('a question that is sent with two presses gets its answer', async ({ client }) => {
  const main = await client.login('顾明岩')
  const mouse = mouseOn(main)
  await client.openScreen('assistant/thread')
  const box = main.getByRole('textbox', { name: '问题' })
  const stop = main.getByRole('button', { name: '停止生成' })
  // `stopped` is also the number of 已停止接收 messages expected after each round. A second press that
  // reached 停止生成 would end the answer too early.
  for (const stopped of [1, 2]) {
    await box.fill('演示长文')
    await mouse.press(main.getByRole('button', { name: '发送' }), 2)
    await main.getByText('正在生成，可以先看下面').waitFor()
    await mouse.moveAway()
    await mouse.press(stop)
    await expect.poll(() => main.getByText('已停止接收').count()).toBe(stopped)
    await mouse.moveAway()
  }
})

test('the popup puts nothing off and opens nothing by a second press', async ({ client }) => {
  await client.service.remind({ title: '买家催发货', level: 'urgent' })
  const main = await client.login('程小溪')
  const popup = await until('the popup', () =>
    main
      .context()
      .pages()
      .find((page) => page.url().includes('/popup.html')),
  )
  const mouse = mouseOn(popup)
  // Meant for what stood there before the popup came.
  const { x, y } = await aim(popup.getByRole('button', { name: '我知道了' }))
  // Neither click may settle the reminder, as the next step needs the popup with its buttons still
  // there.
  await popup.mouse.click(x, y)
  await popup.mouse.click(x, y)
  await mouse.press(popup.getByRole('button', { name: '稍后提醒' }), 2)
  await popup.getByText('多久后再提醒').waitFor()
  await mouse.press(popup.getByRole('button', { name: '返回' }), 2)
  await popup.getByRole('button', { name: '去处理' }).waitFor()
  expect(client.has('popup')).toBe(true)
  expect(main.url()).not.toContain('messages')
})

test('a second press on 我知道了 settles no reminder that has come since', async ({ client }) => {
  await client.service.refill(0)
  await client.service.remind({ person: 'operator', title: '买家催发货', level: 'urgent' })
  const main = await client.login('程小溪')
  const popup = await client.window('popup')
  const mouse = mouseOn(popup)
  const known = popup.getByRole('button', { name: '我知道了' })
  // Keeps the first reminder from being settled until the second one has arrived.
  const held = { path: '/api/hub/messages/*/read', method: 'POST', held: true }
  await client.service.fault(held)
  await mouse.press(known)
  await client.service.remind({ person: 'operator', title: '平台要下架商品', level: 'urgent' })
  await main.evaluate(() => mv.pollNow())
  await popup.getByText('平台要下架商品').waitFor()
  await client.service.heal()
  await popup.getByText('买家催发货').waitFor({ state: 'detached' })

  // It would be busy now.
  await client.service.fault(held)
  // The fault holds requests again, so a press that was taken would leave the button waiting for
  // its response. A button that is still enabled shows that the press was ignored.
  await mouse.pressHere()
  expect(await known.isEnabled()).toBe(true)
})
