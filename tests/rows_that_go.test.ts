/*
 * Completes two rows in a row with the pointer, the first one vanishing before the second press.
 * The status request is held while the pointer moves on, and the press is made without another
 * move. Once the pointer leaves, the remaining rows have to close up.
 */
import { expect } from 'vitest'
import { aim, handOn } from './hand'
import { PATIENCE, test } from './harness'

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

  const hand = handOn(main)
  await client.service.fault({ path: '/api/plan/*/status', held: true })
  await hand.press(first)
  await hand.moveTo(second)
  await client.service.heal()
  await expect.poll(titles, PATIENCE).toEqual(before.slice(1))
  await hand.pressHere()
  await expect.poll(titles, PATIENCE).toEqual(before.slice(2))

  // The next remaining row is still below the second one, so the space of the settled rows is kept
  // while the pointer is there.
  expect((await aim(done.nth(0))).y).toBeGreaterThan(second.y)
  await hand.moveAway()
  await expect.poll(() => aim(done.nth(0)), PATIENCE).toEqual(first)
})
