/*
 * Checks that clicks keep hitting the intended row while lists change under the pointer. Rows that
 * go are kept as `inert` placeholders, so the tests tell `live` rows from removed ones and count
 * both. Spots are measured before anything changes and clicked later, while held requests fix the
 * moment at which a list reloads. The other tests cover the focus, scrolling, and lists that
 * behave differently.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { shanghaiDate } from '../src/core/tools/days'
import { TIMEOUT_MS, test } from './harness'
import { aim, mouseOn } from './mouse'
import { orderFiles } from './service'

const overdueTable = async (main: Page) => {
  await main.getByRole('button', { name: /^近一年逾期/ }).click()
  return main.getByRole('grid', { name: '近一年逾期的日程' })
}

test('a row removed under the pointer stays in place, greyed out, until the pointer leaves or a key is pressed', async ({
  client,
}) => {
  const main = await client.login('程小溪')
  await client.openScreen('plans/schedule')
  const table = await overdueTable(main)
  // Removed rows stay in the table with `inert`, so they have to be excluded here or they would
  // still count as rows to click.
  const live = table.locator('tr[data-index]:not([inert])')
  const done = live.getByRole('button', { name: '完成' })
  await done.nth(2).waitFor()
  const titles = () => live.locator('strong').allInnerTexts()
  const before = await titles()
  // Measured before the first click. A locator would follow its button to a new place and hide a
  // shift of the rows.
  const [first, second] = [await aim(done.nth(0)), await aim(done.nth(1))]

  const mouse = mouseOn(main)
  // Holds the answer until the pointer has reached the second row, so that the first row goes
  // while the pointer is over the list.
  await client.service.fault({ path: '/api/plan/*/status', held: true })
  await mouse.click(first)
  await mouse.moveTo(second)
  await client.service.clearFaults()
  await expect.poll(titles, TIMEOUT_MS).toEqual(before.slice(1))
  // Clicks without moving the pointer. This completes the second row only if that row did not
  // slide up.
  await mouse.clickHere()
  await expect.poll(titles, TIMEOUT_MS).toEqual(before.slice(2))
  expect(await table.locator('tr[inert]').count()).toBe(2)

  await mouse.moveAway()
  // With the pointer gone the gap closes, so the first remaining button sits where the very first
  // one was.
  await expect.poll(() => aim(done.nth(0)), TIMEOUT_MS).toEqual(first)

  // A key press clears the greyed-out rows, even while the pointer is over the list.
  await mouse.moveTo(second)
  // The key has to lead to the row that is now first, which Enter then completes: three titles are
  // missing from `before` afterwards.
  await table.press('ArrowRight')
  await main.keyboard.press('Enter')
  await expect.poll(titles, TIMEOUT_MS).toEqual(before.slice(3))
  expect(await table.locator('tr[inert]').count()).toBe(0)
})

test('a drawer that was opened by a button in a row focuses the table when it closes after the row was removed', async ({
  client,
}) => {
  const main = await client.login('程小溪')
  await client.openScreen('plans/schedule')
  const table = await overdueTable(main)
  // Pressed by key, so the button in the row has the focus when the drawer opens. That row is gone
  // when the drawer closes, which leaves the table to take the focus.
  await table.getByRole('button', { name: '详情' }).first().press('Enter')
  await main.getByRole('button', { name: '标为完成' }).press('Enter')
  await main.locator('table:focus').waitFor()
})

test('each of thirty clicks hits the row it was aimed at, while rows are removed and added and the list scrolls', async ({
  client,
}) => {
  const { service } = client
  const plan = { plan_date: shanghaiDate(-5, Date.now()) }
  // Created one after the other, so there are enough rows for thirty clicks and some scrolling.
  for (let count = 1; count <= 45; count += 1)
    await service.requestAs('程小溪', 'POST', '/api/plan/tasks', {
      title: `对账 ${count}`,
      ...plan,
    })
  const main = await client.login('程小溪')
  await client.openScreen('plans/schedule')
  const table = await overdueTable(main)
  const live = table.locator('tr[data-index]:not([inert])')
  // Index 45 is the 46th row, so the list holds the 45 new rows and at least one more before the
  // clicks begin.
  await live.nth(45).waitFor()
  const mouse = mouseOn(main)
  const titleAt = (at: number) => live.nth(at).locator('strong').innerText()
  const hasRow = (title: string) => live.getByText(title, { exact: true }).count()
  const topOf = async (title: string) =>
    (await live.getByText(title, { exact: true }).boundingBox())?.y
  const pane = await main.locator('.rows').boundingBox()
  // The lower edge of the scrolling pane; rows too close to it are not chosen as targets below.
  const bottom = (pane?.y ?? 0) + (pane?.height ?? 0)

  for (let count = 0; count < 30; count += 1) {
    // The uppermost row that is completely visible below the table's header.
    const boxes = await live.evaluateAll((rows) => rows.map((row) => row.getBoundingClientRect().y))
    const header = (await table.locator('th').first().boundingBox())?.y ?? 0
    // With the header at 200 and the bottom at 700, a row qualifies if it starts from 228 up to,
    // but not including, 650.
    const at = boxes.findIndex((y) => y >= header + 28 && y < bottom - 50)
    const [title, next] = [await titleAt(at), await titleAt(at + 1)]
    // Taken before the click and compared after the reload; any difference means that the list
    // shifted under the pointer.
    const top = await topOf(next)
    // The reload after the click also brings a row that is added above.
    const added = count % 4 === 0 ? `补单 ${count}` : null
    // Happens for counts 0, 4, 8 and so on up to 28, which is eight extra rows in the thirty
    // rounds.
    if (added)
      await service.requestAs('程小溪', 'POST', '/api/plan/tasks', {
        title: added,
        plan_date: shanghaiDate(-2, Date.now()),
      })
    await mouse.click(live.nth(at).getByRole('button', { name: '完成' }))
    await expect.poll(() => hasRow(title), TIMEOUT_MS).toBe(0)
    // Seeing the added row proves that the reload has arrived; only then does comparing the
    // position mean anything.
    if (added) await expect.poll(() => hasRow(added), TIMEOUT_MS).toBe(1)
    expect(await topOf(next)).toBe(top)
    // Scrolls after every fifth click, six times in all. The short pause lets the scrolling finish
    // before the rows are measured again.
    if (count % 5 === 4) {
      await main.mouse.wheel(0, 200)
      await main.waitForTimeout(200)
    }
  }

  // After a click, the keyboard goes on from the next row.
  const [clicked, next] = [await titleAt(4), await titleAt(5)]
  await mouse.click(live.nth(4).getByRole('button', { name: '完成' }))
  await expect.poll(() => hasRow(clicked), TIMEOUT_MS).toBe(0)
  // Nothing is focused by the test itself; the click alone has to leave the keyboard position at
  // the following row.
  await main.keyboard.press('ArrowRight')
  await main.keyboard.press('Enter')
  await expect.poll(() => hasRow(next), TIMEOUT_MS).toBe(0)

  await mouse.moveAway()
  await expect.poll(() => table.locator('tr[inert]').count(), TIMEOUT_MS).toBe(0)
})

test('after 验收 in the drawer, the next row stays in place, and a second click closes the drawer instead of reopening the task', async ({
  client,
}) => {
  const main = await client.login('顾明岩')
  await client.openScreen('team/acceptance')
  const live = main.getByRole('grid', { name: '任务验收' }).locator('tr[data-index]:not([inert])')
  const next = live.nth(1).locator('.td-what')
  // Both are read while the row is still second. Once the first one is gone, `next` would point to
  // a different row.
  const [spot, title] = [await aim(next), await next.innerText()]
  const count = await live.count()
  const mouse = mouseOn(main)
  await mouse.click(live.first().locator('.td-what'))
  const drawer = main.locator('.nonmodal-drawer')
  // The button reads 验收 or 同意不做 depending on the task, and either one removes the row from this
  // list.
  await mouse.click(drawer.getByRole('button', { name: /^(验收|同意不做)$/ }))
  await expect.poll(() => live.count(), TIMEOUT_MS).toBe(count - 1)
  // The second click comes only once 重开 is shown, the moment at which it could reopen the task by
  // mistake.
  await drawer.getByRole('button', { name: '重开' }).waitFor()
  await mouse.clickHere()
  await drawer.waitFor({ state: 'detached' })
  await mouse.click(spot)
  await main.getByRole('dialog', { name: title }).waitFor()

  // The rows also stay in place while the pointer is on its way from the drawer's × to the list.
  const following = live.nth(1).locator('.td-what')
  const [followingSpot, followingTitle] = [await aim(following), await following.innerText()]
  await mouse.click(drawer.getByRole('button', { name: /^(验收|同意不做)$/ }))
  await expect.poll(() => live.count(), TIMEOUT_MS).toBe(count - 2)
  await mouse.click(drawer.locator('header button'))
  await drawer.waitFor({ state: 'detached' })
  await mouse.click(followingSpot)
  await main.getByRole('dialog', { name: followingTitle }).waitFor()

  const removed = main.locator('tr[inert]')
  // Both removed rows are still held in place, although the drawer was closed twice. Clicking the
  // heading takes the pointer off the list and clears them.
  expect(await removed.count()).toBe(2)
  await mouse.click(main.getByRole('heading', { level: 1 }))
  await expect.poll(() => removed.count(), TIMEOUT_MS).toBe(0)
})

test('after a privacy request was rejected, the other requests can still be clicked', async ({
  client,
}) => {
  await client.login('周予安')
  const main = await client.openScreen('manage/privacy')
  const mouse = mouseOn(main)
  const reject = main.locator('tbody').getByRole('button', { name: '驳回' })
  await mouse.click(reject.first())
  await main.getByLabel('驳回原因').fill('已经离职')
  // The list request is held until the pointer rests on the last 驳回, so the update comes with the
  // pointer over a row. Even then no row may turn `inert` here.
  await client.service.fault({ path: '/api/admin/privacy/requests', held: true })
  await mouse.click(main.getByRole('dialog').getByRole('button', { name: '驳回' }))
  await main.getByRole('dialog').waitFor({ state: 'detached' })
  await mouse.moveTo(reject.last())
  await client.service.clearFaults()
  await main.getByText('待处理 2 条').waitFor()
  expect(await main.locator('tr[inert]').count()).toBe(0)
})

test('scrolling to a stretch of removed rows clears them and shows the remaining rows', async ({
  client,
}) => {
  const { service } = client
  const asUser = (path: string, body: object) =>
    service.requestAs('程小溪', 'POST', `/api/plan/tasks${path}`, { ...body })
  const plan = { title: '对账', plan_date: shanghaiDate(-5, Date.now()) }
  const ids: unknown[] = []
  // The ids are kept because the rows are completed through the service later, not by clicking.
  for (let count = 0; count < 45; count += 1) ids.push((await asUser('', plan))?.id)
  const main = await client.login('程小溪')
  await client.openScreen('plans/schedule')
  const table = await overdueTable(main)
  const live = table.locator('tr[data-index]:not([inert])')
  const removed = table.locator('tr[inert]')
  await live.nth(45).waitFor()

  // The items are completed by another client. The list removes them when it reloads after a click.
  for (const id of ids) await asUser(`/${String(id)}/status`, { status: 'completed' })
  await mouseOn(main).click(live.nth(4).getByRole('button', { name: '完成' }))
  // Exactly 45 rows turn grey. The clicked row must therefore be one of the created ones, or there
  // would be 46.
  await expect.poll(() => removed.count(), TIMEOUT_MS).toBe(ids.length)
  await main.mouse.wheel(0, 800)
  await expect.poll(() => removed.count(), TIMEOUT_MS).toBe(0)
  // Five rows were not created here and have to be shown again once the gap is cleared.
  expect(await live.count()).toBe(5)
})

test('searching in a scrolled list jumps back to its top', async ({ client }) => {
  // Done before the login, so the client loads lists that are long enough to scroll.
  await client.service.reset(200, { person: 'boss', tasks: 40 })
  const main = await client.login('顾明岩')
  const mouse = mouseOn(main)
  for (const screen of ['tasks/single', 'messages/received'] as const) {
    await client.openScreen(screen)
    const pane = main.locator('.rows')
    const scrolled = () => pane.evaluate(({ scrollTop }) => scrollTop)
    await pane.locator('[data-index]').nth(9).waitFor()
    // The wheel acts on whatever is under the pointer, so the pointer has to be over the pane
    // first.
    await mouse.moveTo(pane)
    await main.mouse.wheel(0, 500)
    // Makes sure that the list really has left its top; otherwise the check for 0 below would pass
    // without any jump.
    await expect.poll(scrolled, TIMEOUT_MS).toBeGreaterThan(400)
    await main.getByRole('textbox', { name: '搜' }).fill('1')
    await expect.poll(scrolled, TIMEOUT_MS).toBe(0)
  }
})

test('each click on 重试 hits the file it was aimed at, though retried files are sorted to the end', async ({
  client,
}) => {
  const main = await client.login('程小溪')
  const mouse = mouseOn(main)
  await client.openScreen('report/orders')
  await main.getByText('未上传').first().waitFor()
  const upload = { path: '/api/orderupload/upload', status: 500 }
  // Without `times` the fault stays, so the upload of each of the three files fails and each gets
  // a 重试 button.
  await client.service.fault(upload)
  await main.locator('input[type=file]').setInputFiles(orderFiles('一', '二', '三'))
  const retryButtons = main.getByRole('listitem').getByRole('button', { name: '重试' })
  await retryButtons.nth(2).waitFor()
  const spots = [
    await aim(retryButtons.nth(0)),
    await aim(retryButtons.nth(1)),
    await aim(retryButtons.nth(2)),
  ]
  await client.service.clearFaults()
  // The retries are held instead of answered, so a file that was clicked stays in progress and
  // doesn't get its button back.
  await client.service.fault({ ...upload, held: true })
  for (const [at, spot] of spots.entries()) {
    await mouse.click(spot)
    // Three buttons become 2, 1 and 0. A click that missed its file would leave the count too
    // high.
    await expect.poll(() => retryButtons.count(), TIMEOUT_MS).toBe(2 - at)
  }
})
