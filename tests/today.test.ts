/*
 * Checks the drawer of things to do today: items can be completed, undone and opened, completed
 * rows hold their place under the pointer, and the checkboxes are disabled when viewing as
 * somebody else. The tests open the drawer through `openToday`, which returns once its lists have
 * loaded, so that counts and positions read afterwards are stable. The pointer's position is part
 * of the state, because completed rows go away only when it leaves.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { TIMEOUT_MS, test } from './harness'
import { aim, mouseOn } from './mouse'

async function openToday(main: Page) {
  await main.getByRole('button', { name: '待办提醒' }).click()
  const drawer = main.getByRole('dialog', { name: '今天要处理的事' })
  // Waiting for `detached` passes at once if the text hasn't appeared yet. A visible checkbox
  // shows first that at least one list has arrived.
  await drawer.getByRole('checkbox').first().waitFor()
  // Each list loads on its own.
  await drawer.getByText('正在取').first().waitFor({ state: 'detached' })
  return drawer
}

const address = (main: Page) => main.evaluate(() => location.hash)

test('items in the today drawer can be completed, undone and opened, and the back button leaves an opened item', async ({
  client,
}) => {
  await client.login('程小溪')
  const main = await client.openScreen('settings/preferences')
  let drawer = await openToday(main)
  const overdue = drawer.getByRole('region', { name: '已逾期的日程' })
  await overdue.getByText('（5）').waitFor()

  // Matches the label both before and after completion, through the empty alternative. `check()`
  // looks at the box again after its click and would no longer find it under a name that had
  // changed.
  const item = /^(标记为|)已完成：核对推广账单$/
  await overdue.getByRole('checkbox', { name: item }).check()
  await overdue.getByRole('button', { name: '撤销' }).click()
  // Waits until the undo has taken effect, so that the next `check()` doesn't find the box still
  // checked and skip its click.
  await overdue.getByRole('checkbox', { name: '标记为已完成：核对推广账单' }).waitFor()
  await overdue.getByRole('checkbox', { name: item }).check()
  await overdue.getByText('（4）').waitFor()
  // The number drops from 5 to 4 while the row is still there. The row goes only after the pointer
  // has moved away.
  await mouseOn(main).moveAway()
  await overdue.getByText('核对推广账单').waitFor({ state: 'detached' })

  await drawer.getByRole('button', { name: '和仓库核对缺货清单' }).click()
  await drawer.waitFor({ state: 'hidden' })
  const opened = main.getByRole('dialog', { name: '和仓库核对缺货清单' })
  await opened.waitFor()
  // The screen removes the item's ID from the address, so that the item opens only once.
  await expect.poll(() => address(main), TIMEOUT_MS).toBe('#/oa/plans/0')
  // One step back must lead to the settings, so the address with the item's ID must not remain as
  // a separate history entry.
  await main.evaluate(() => history.back())
  await expect.poll(() => address(main)).toBe('#/oa/settings/0')

  drawer = await openToday(main)
  const reminder = drawer.getByRole('button', { name: /^紧急/ }).first()
  const title = await reminder.locator('.td-ellipsis').innerText()
  await reminder.click()
  await drawer.waitFor({ state: 'hidden' })
  await expect.poll(() => address(main)).toBe('#/oa/messages/0')
  await main.getByRole('heading', { name: title }).waitFor()
})

test('in the today drawer, completed items stay in place until the pointer leaves', async ({
  client,
}) => {
  const main = await client.login('程小溪')
  const drawer = await openToday(main)
  const mouse = mouseOn(main)
  const overdue = drawer.getByRole('region', { name: '已逾期的日程' })
  const titles = await overdue.getByRole('listitem').locator('.td-ellipsis').allInnerTexts()
  // Both positions are measured before the first click and not again. If completing the first item
  // moved the list, the second double click would hit another item and the labels compared below
  // would differ.
  const spots = await Promise.all([0, 1].map((at) => aim(overdue.getByRole('checkbox').nth(at))))
  const reminder = drawer.getByRole('region', { name: '未读提醒' }).getByRole('listitem').first()
  // Measured while nothing is completed, as the reference for the last check.
  const below = await reminder.boundingBox()

  // Double-clicks the label just outside the checkbox, and waits until 撤销 is no longer offered.
  for (const { x, y } of spots) {
    await mouse.click({ x: x + 9, y: y + 9 }, 2)
    await overdue.getByRole('button', { name: '撤销' }).waitFor()
    await overdue.getByRole('button', { name: '撤销' }).waitFor({ state: 'detached' })
  }
  // Both boxes must still be checked, which shows that the second click of each double click
  // didn't undo the first.
  const done = await overdue.getByRole('checkbox', { checked: true }).all()
  expect(await Promise.all(done.map((box) => box.getAttribute('aria-label')))).toEqual(
    titles.slice(0, 2).map((title) => `已完成：${title}`),
  )

  await mouse.moveTo(reminder)
  await overdue.getByRole('checkbox', { checked: true }).first().waitFor({ state: 'detached' })
  // The completed rows have gone, yet the reminder below them must have the same position and size
  // as at the start.
  expect(await reminder.boundingBox()).toEqual(below)
})

test('when viewing as somebody else, the checkboxes in the today drawer are disabled and say why', async ({
  client,
}) => {
  const main = await client.login('周予安')
  await client.viewAs('运营')
  const drawer = await openToday(main)
  // A count of 0 can't come from an empty drawer here, since `openToday` has already waited for a
  // checkbox.
  expect(await drawer.getByRole('checkbox', { disabled: false }).count()).toBe(0)
  const why = '切换视角时只能看，不能改'
  await drawer.getByRole('group', { name: why }).first().hover()
  await main.getByRole('tooltip').getByText(why).waitFor()
})
