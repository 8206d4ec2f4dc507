import { expect } from 'vitest'
import { shanghaiDate } from '../src/core/tools/days'
import { TIMEOUT_MS, test } from './harness'
import { aim, mouseOn } from './mouse'
import { orderFiles } from './service'

test('who goes on to the next row settles that one, though the first goes meanwhile', async ({
  client,
}) => {
  const main = await client.login('程小溪')
  await client.openScreen('plans/schedule')
  await main.getByRole('button', { name: /^近一年逾期/ }).click()
  const table = main.getByRole('grid', { name: '近一年逾期的日程' })
  const done = table.getByRole('button', { name: '完成' })
  await done.nth(2).waitFor()
  const titles = () => table.locator('tr[data-index] strong').allInnerTexts()
  const before = await titles()
  const [first, second] = [await aim(done.nth(0)), await aim(done.nth(1))]

  const mouse = mouseOn(main)
  await client.service.fault({ path: '/api/plan/*/status', held: true })
  await mouse.press(first)
  await mouse.moveTo(second)
  await client.service.heal()
  await expect.poll(titles, TIMEOUT_MS).toEqual(before.slice(1))
  await mouse.pressHere()
  await expect.poll(titles, TIMEOUT_MS).toEqual(before.slice(2))

  expect((await aim(done.nth(0))).y).toBeGreaterThan(second.y)
  await mouse.moveAway()
  await expect.poll(() => aim(done.nth(0)), TIMEOUT_MS).toEqual(first)

  // None outlasts the next key, wherever the mouse lies.
  await mouse.moveTo(second)
  await table.press('ArrowRight')
  await main.keyboard.press('Enter')
  await expect.poll(titles, TIMEOUT_MS).toEqual(before.slice(3))
  await main.keyboard.press('ArrowDown')
  await expect.poll(() => aim(done.nth(0)), TIMEOUT_MS).toEqual(first)
})

test('who settles twenty rows with the mouse finds the others where they were', async ({
  client,
}) => {
  const { service } = client
  const plan = { plan_date: shanghaiDate(-5, Date.now()) }
  for (let count = 0; count < 30; count += 1)
    await service.meanwhile('程小溪', 'POST', '/api/plan/tasks', { title: '核对账单', ...plan })
  const main = await client.login('程小溪')
  await client.openScreen('plans/schedule')
  await main.getByRole('button', { name: /^近一年逾期/ }).click()
  const done = main.getByRole('grid', { name: '近一年逾期的日程' }).getByText('完成')
  await done.nth(30).waitFor()
  const mouse = mouseOn(main)
  const top = async (at: number) => (await done.nth(at).boundingBox())?.y ?? NaN
  const gap = async () => (await top(3)) - (await top(2))
  const rowHeight = await gap()
  const head = await top(0)
  async function settleNext() {
    const count = await done.count()
    await mouse.press(done.nth(3))
    await expect.poll(() => done.count(), TIMEOUT_MS).toBe(count - 1)
  }

  for (let count = 0; count < 20; count += 1) {
    await settleNext()
    const next = await top(3)
    await main.mouse.wheel(0, rowHeight)
    await expect.poll(() => top(3), TIMEOUT_MS).toBe(next - rowHeight)
  }
  expect(await gap()).toBeGreaterThan(rowHeight)
  await main.mouse.wheel(0, -8 * rowHeight)
  await expect.poll(() => top(2), TIMEOUT_MS).toBeGreaterThan(head)

  const next = (await aim(done.nth(3))).y
  await main.keyboard.press('Shift')
  await expect.poll(gap, TIMEOUT_MS).toBe(rowHeight)
  expect((await aim(done.nth(3))).y).toBe(next)

  // Nor does a room outlast a hand that has gone without a move.
  await settleNext()
  await expect.poll(gap, TIMEOUT_MS).toBe(rowHeight)
})

test('who searches a long list half-way down sees what is found from its head', async ({
  client,
}) => {
  await client.service.refill(200, { person: 'boss', tasks: 40 })
  const main = await client.login('顾明岩')
  const mouse = mouseOn(main)
  for (const screen of ['tasks/single', 'messages/received'] as const) {
    await client.openScreen(screen)
    const pane = main.locator('.rows')
    const scrolled = () => pane.evaluate(({ scrollTop }) => scrollTop)
    await pane.locator('[data-index]').nth(9).waitFor()
    await mouse.moveTo(pane)
    await main.mouse.wheel(0, 500)
    await expect.poll(scrolled, TIMEOUT_MS).toBeGreaterThan(400)
    await main.getByRole('textbox', { name: '搜' }).fill('1')
    await expect.poll(scrolled, TIMEOUT_MS).toBe(0)
  }
})

test('who sends one file after the other again hits each, though the first ones move on', async ({
  client,
}) => {
  const main = await client.login('程小溪')
  const mouse = mouseOn(main)
  await client.openScreen('report/orders')
  await main.getByText('未上传').first().waitFor()
  const upload = { path: '/api/orderupload/upload', status: 500 }
  await client.service.fault(upload)
  await main.locator('input[type=file]').setInputFiles(orderFiles('一', '二', '三'))
  const again = main.getByRole('listitem').getByRole('button', { name: '重试' })
  await again.nth(2).waitFor()
  const spots = [await aim(again.nth(0)), await aim(again.nth(1)), await aim(again.nth(2))]
  await client.service.heal()
  await client.service.fault({ ...upload, held: true })
  for (const [at, spot] of spots.entries()) {
    await mouse.press(spot)
    await expect.poll(() => again.count(), TIMEOUT_MS).toBe(2 - at)
  }
})
