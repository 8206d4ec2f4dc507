/*
 * Creates a daily task, finds it in tomorrow's schedule, pauses it and checks that it is gone from
 * there. The rule lives on one screen and its effect on another, so the test goes back and forth
 * between the two. The locators for both are built once and reused after each change of screen.
 */
import { expect } from 'vitest'
import { TIMEOUT_MS, test } from './harness'
import { mouseOn } from './mouse'

test('a recurring task appears in the schedule, and disappears when it is paused', async ({
  client,
}) => {
  await client.login('程小溪')
  const main = await client.openScreen('plans/recurring')
  await main.getByRole('button', { name: '新建重复任务' }).click()
  const dialog = main.getByRole('dialog', { name: '新建重复任务' })
  await dialog.getByText(/^每天 09:00，下次是/).waitFor()
  await dialog.getByPlaceholder('例如：早班库存巡检').fill('清点样品间')
  // When the field loses the focus, 9 becomes 09:00. This must not move the button.
  await dialog.getByLabel('钟点').fill('9')
  await mouseOn(main).click(dialog.getByRole('button', { name: '添加' }))
  const rule = main
    .getByRole('table', { name: '重复任务', exact: true })
    .getByRole('row', { name: /清点样品间/ })
  await rule.getByText('每天 09:00').waitFor()

  const tomorrow = main.getByRole('grid', { name: '明天的日程' })
  const item = tomorrow.getByRole('row', { name: /清点样品间/ })
  await client.openScreen('plans/schedule')
  await main.getByRole('button', { name: /^明天/ }).click()
  await item.waitFor()

  await client.openScreen('plans/recurring')
  await rule.getByRole('button', { name: '暂停' }).click()
  await rule.getByText('已暂停').waitFor()
  await client.openScreen('plans/schedule')
  await main.getByRole('button', { name: /^明天/ }).click()
  // Waits for the second row of the grid, so that the count of 0 below can't come from a list that
  // has not loaded yet.
  await tomorrow.getByRole('row').nth(1).waitFor()
  await expect.poll(() => item.count(), TIMEOUT_MS).toBe(0)
})
