/*
 * Drives the message inbox in a running client while client.service prepares its data: it adds
 * reminders, makes requests fail or holds back their responses. The tests then act on the page
 * like a user and judge the outcome by what the page shows and by the requests the service has
 * recorded. The locator helpers look the rows up again at each use, so they follow a list that
 * renders, reorders and replaces its rows. mv.pollNow() fetches news at once, so a test decides
 * when new data reaches the page.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { test } from './harness'
import { aim, clickToClose, mouseOn } from './mouse'

/**
 * Used to read the list directly and as the path on which faults are set. It must stay the path
 * that the inbox itself requests, or the faults would hit nothing.
 */
const FOLDED = '/api/hub/inbox/folded'

/**
 * Matches only rows that are in the DOM. The list is virtual, so the count says how many rows are
 * rendered, not how many reminders exist.
 */
const rows = (main: Page) => main.locator('[id^=msg-]')
/**
 * Calls such as getAttribute throw if a locator matches two elements, so using this also checks
 * that a single row is selected.
 */
const chosen = (main: Page) => main.locator('[id^=msg-].selected')
const side = (main: Page) => main.getByRole('region', { name: '按类型筛选' })
const tool = (main: Page, name: string) => main.getByRole('button', { name, exact: true }).first()

/** The position of a row's centre in the visible part of the list, from 0 (top) to 1 (bottom). */
const placeOf = (main: Page, id: number) =>
  main.locator(`#msg-${String(id)}`).evaluate((row) => {
    // For a list from y = 100 with height 600, a row at 370 with height 60 gives (370 + 30 - 100)
    // / 600 = 0.5. Outside a list the result is -1, which is never near the centre.
    const list = row.closest('.virtual-list')?.getBoundingClientRect()
    const { top, height } = row.getBoundingClientRect()
    return list ? (top + height / 2 - list.top) / list.height : -1
  })

test('an inbox of 3,000 reminders renders few rows, and opens reminders from a link, by keyboard and from the popup', async ({
  client,
}) => {
  await client.service.reset(3000)
  const main = await client.login('沈书岚')
  await client.tray().choose(/^消息中心/)
  await rows(main).first().waitFor()
  expect(await rows(main).count()).toBeLessThan(30)

  // A link opens a reminder far down the list.
  const far = await main.evaluate(async (path) => {
    // Asks for one entry after skipping 900, so the row is far outside what is rendered at the
    // start.
    const params = { offset: 900, limit: 1 }
    const { data } = await mv.api({ method: 'GET', path, params })
    return (data as { items: { id: number }[] }).items[0]?.id ?? 0
  }, FOLDED)
  // Changing the hash navigates without reloading the page. The id is passed as an argument
  // because the function runs in the page and can't see the test's variables.
  await main.evaluate((id) => (location.hash = `#/oa/messages/0?message_id=${String(id)}`), far)
  // Accepts places between 0.35 and 0.65, as a row rarely ends exactly in the middle. It is polled
  // because scrolling and rendering take time.
  const isCentred = async () => Math.abs((await placeOf(main, far)) - 0.5) < 0.15
  await expect.poll(isCentred).toBe(true)
  expect(await chosen(main).getAttribute('id')).toBe(`msg-${String(far)}`)

  // The arrow keys also reach rows that weren't rendered at first.
  await chosen(main).getByRole('button', { pressed: true }).focus()
  // Under 30 rows were rendered and the start is near the middle, so 15 steps should lead past the
  // last row below it.
  for (let step = 0; step < 15; step += 1) await main.keyboard.press('ArrowDown')
  // A virtual list removes rows from the DOM, which would drop the focus to the body. The focus
  // has to move along with the selection.
  await expect
    .poll(() => main.evaluate(() => Boolean(document.activeElement?.closest('.selected'))))
    .toBe(true)
  expect(await chosen(main).getAttribute('id')).not.toBe(`msg-${String(far)}`)
  await main
    .getByRole('region', { name: '消息预览' })
    .getByRole('heading', { name: await chosen(main).getByRole('button').first().innerText() })
    .waitFor()

  // The popup opens its reminder while another screen is shown.
  const title = '仓库停电，今天发不出货'
  // The reminder is created first, but the client learns of it only from the poll, after the inbox
  // has been left.
  await client.service.remind({ person: 'hq', title, level: 'urgent' })
  await main.getByRole('button', { name: '工作计划' }).click()
  await main.evaluate(() => mv.pollNow())
  await clickToClose((await client.window('popup')).getByRole('button', { name: '去处理' }))
  await chosen(main).getByText(title).waitFor()
})

test('a reminder can be marked as read and turned into a task, and repeating a failed step creates no second task', async ({
  client,
}) => {
  const main = await client.login('程小溪')
  const dialog = main.getByRole('dialog')
  const title = '老客户等报价'
  await client.service.remind({ person: 'operator', title })
  await main.getByRole('button', { name: '消息中心' }).click()
  const row = rows(main).filter({ hasText: title })
  await row.getByRole('img', { name: '未读' }).waitFor()

  // Only the first attempt fails. The unread mark must survive it, and the same button must work
  // the second time.
  await client.service.fault({ path: '/api/hub/messages/*/read', status: 500, times: 1 })
  await row.getByRole('button', { name: '标为已读' }).click()
  await main.getByText('标为已读没成功，请再点一次').waitFor()
  await row.getByRole('button', { name: '标为已读' }).click()
  await row.getByRole('img', { name: '未读' }).waitFor({ state: 'detached' })

  // Creating the task and marking the reminder as done are separate requests. Only the second one
  // fails, so the task already exists when the alert appears, and confirming again must not send
  // another POST for it.
  await client.service.fault({ path: '/api/hub/messages/*/done', status: 500, times: 1 })
  await row.getByRole('button', { name: '转日程 / 待办' }).click()
  await dialog.getByText('转待办').click()
  await dialog.getByRole('button', { name: '确定' }).click()
  await dialog.getByRole('alert').getByText('再次确定只重试消息状态').waitFor()
  await dialog.getByRole('button', { name: '确定' }).click()
  await main.getByText(/^已转成待办 T-\d+/).waitFor()
  const created = (await client.service.requests()).filter(
    ({ method, path }) => method === 'POST' && path === '/api/plan/todo',
  )
  expect(created).toHaveLength(1)

  const folded = rows(main).filter({ has: main.locator('button', { hasText: '展开' }) })
  await folded.first().hover()
  await tool(main, '展开').click()
  await dialog.getByText('同类第 1 条').waitFor()
  await main.keyboard.press('Escape')
  // The same locator finds the settings dialog next, so the old dialog must be gone first.
  await dialog.waitFor({ state: 'hidden' })

  await tool(main, '接收设置').click()
  await dialog
    .getByRole('switch', { name: / 免打扰$/ })
    .first()
    .press('Space')
  await main.getByText('免打扰已立即生效').waitFor()
  // The switch has already taken effect by itself, so saving finds nothing left to change.
  await dialog.getByRole('button', { name: '保存' }).click()
  await main.getByText('没有改动，不用保存').waitFor()
  await main.keyboard.press('Escape')
  // Closing the dialog has to return the focus to the button that opened it. Both locators must
  // match the same element.
  await tool(main, '接收设置').and(main.locator(':focus')).waitFor()
})

test('clicks in the inbox hit the row they were aimed at, even if rows are marked as read, arrive or expand', async ({
  client,
}) => {
  // Rows 1 to 3 differ in category, so the column check below covers three kinds of reminder.
  const kinds = ['order_hold', 'data_stale', 'monitor_alert', 'order_hold']
  for (const [at, category] of kinds.entries())
    await client.service.remind({ person: 'operator', title: `第 ${at} 件`, category })
  const main = await client.login('程小溪')
  await main.getByRole('button', { name: '消息中心' }).click()
  const mouse = mouseOn(main)
  const row = (at: number) => rows(main).filter({ hasText: `第 ${at} 件` })
  const marked = async () =>
    (await client.service.requests()).filter(({ path }) => path.endsWith('/read')).length

  // The buttons of all rows are in one column, whatever kind of reminder a row shows.
  await row(3).hover()
  const { x } = await aim(row(3).getByRole('button', { name: '标为已读' }))
  for (const at of [3, 2, 1]) {
    // Only y comes from the row, while x stays that of the button in row 3. If a button were in
    // another column, the click would miss it and the unread mark would stay.
    const { y } = await aim(row(at).locator('.body'))
    await mouse.moveTo({ x, y })
    // The new reminder arrives between aiming and clicking. The mouse isn't aimed again, so a list
    // that shifted now would make the click hit another row.
    if (at === 2) {
      await client.service.remind({ person: 'operator', title: '刚来的' })
      await main.evaluate(() => mv.pollNow())
      await rows(main).filter({ hasText: '刚来的' }).waitFor({ state: 'attached' })
    }
    // The second click comes after the first may have changed the row. Three double clicks must
    // still send just three read requests, as counted below.
    await mouse.clickHere(2)
    await row(at).getByRole('img', { name: '未读' }).waitFor({ state: 'detached' })
  }
  expect(await marked()).toBe(3)

  // In a narrow window, reminders expand in the list. Those opened earlier collapse
  // only when the pointer leaves the list.
  await main.setViewportSize({ width: 900, height: 700 })
  for (const at of [2, 1]) {
    // Compares the row's top edge before and after the click. Row 2 is still expanded when row 1
    // is clicked, and collapsing it at once could move the row under the pointer.
    const before = await row(at).boundingBox()
    await mouse.click(row(at).locator('.title'), 2)
    await chosen(main).getByText(`第 ${at} 件`).waitFor()
    expect((await row(at).boundingBox())?.y).toBe(before?.y)
  }
  await mouse.moveAway()
  await expect.poll(() => main.locator('[id^=msg-].open').count()).toBe(1)

  await mouse.click(row(0).getByRole('button', { name: '去处理' }))
  await expect.poll(() => main.evaluate(() => location.hash)).toMatch('#/oa/tasks/')
  // Neither expanding rows that were already read nor opening the task of row 0 has sent a read
  // request.
  expect(await marked()).toBe(3)
})

test("a second click on 标为已读 doesn't hit 标为已处理, which replaces it", async ({ client }) => {
  // Sends two alerts, as the service stand-in merges no further alerts into every fourth one.
  const alarm = { category: 'monitor_alert', title: '同步慢了', count: 2 }
  await client.service.remind({ person: 'operator', ...alarm })
  const main = await client.login('程小溪')
  await main.getByRole('button', { name: '消息中心' }).click()
  const row = rows(main).filter({ hasText: alarm.title })
  await row
    .filter({ has: main.getByText('展开', { exact: true }) })
    .first()
    .click()
  await chosen(main).getByRole('button', { name: '展开' }).click()
  const dialog = main.getByRole('dialog')
  await dialog.getByRole('button', { name: '标为已读', exact: true }).click()
  // Waits for the second 已读, so both alerts are marked before the next click.
  await dialog.locator('tbody').getByText('已读').nth(1).waitFor()
  // The pointer is still where the last click left it, so this presses whatever has taken the
  // place of 标为已读.
  await main.mouse.down()
  await main.mouse.up()
  await dialog.getByRole('button', { name: '标为已处理' }).waitFor()
  await main.keyboard.press('Escape')
  await dialog.waitFor({ state: 'hidden' })
  // Keeps the last part of each path. One request covers both alerts, and a stray click on the new
  // button would add 'done' to the result.
  const marks = (await client.service.requests()).filter(({ path }) => /\/(read|done)$/.test(path))
  expect(marks.map(({ path }) => path.split('/').at(-1))).toEqual(['read'])
})

test('the inbox reloads automatically after a failure, and ignores late responses for another company or user', async ({
  client,
}) => {
  const main = await client.login('沈书岚')
  await client.service.fault({ path: FOLDED, status: 503, body: { detail: '正在升级' }, times: 1 })
  await main.getByRole('button', { name: '消息中心' }).click()
  await main.getByRole('alert').getByText('正在升级').waitFor()
  // Polls at once. The client's own poll, up to a minute later, would also reload the list.
  await main.evaluate(() => mv.pollNow())
  await rows(main).first().waitFor()

  // Holds the response to a reload for the whole company until another company is selected and its
  // rows are shown.
  await client.service.fault({ path: FOLDED, held: true, times: 1 })
  await tool(main, '刷新').click()
  await main.getByRole('banner').getByText('全部公司').click()
  await main.getByRole('option', { name: '素岩' }).click()
  await rows(main).first().waitFor()
  const companies = () => side(main).getByRole('button').locator('.td-ellipsis').allInnerTexts()
  // Skips the first five entries of the filter region and sorts the rest, so the order of the
  // groups doesn't matter.
  const groups = async () => (await companies()).slice(5).sort()
  await expect.poll(groups).toEqual(['全集团', '素岩'])
  await client.releaseResponses()
  expect(await groups()).toEqual(['全集团', '素岩'])

  // This time the held response belongs to the previous user. It is released once the next user's
  // inbox is shown, and must not add its company there.
  await client.service.fault({ path: FOLDED, held: true, times: 1 })
  await tool(main, '刷新').click()
  await client.logout()
  await client.login('程小溪')
  await main.getByRole('button', { name: '消息中心' }).click()
  await rows(main).first().waitFor()
  await client.releaseResponses()
  expect(await companies()).not.toContain('素岩')
})
