/*
 * Drives the daily notes screen through one evening summary whose first save is partly refused.
 * The typed text has to outlive both the refusal and a visit to another screen, after which a
 * second save succeeds. The locators are looked up afresh on use, so the same `dialog` and
 * `evening` serve before and after the screen change.
 */
import { expect } from 'vitest'
import { test } from './harness'

test('the text of a daily summary survives a failed save and a change of screen, and can then be saved', async ({
  client,
}) => {
  await client.login('程小溪')
  const main = await client.openScreen('plans/notes')
  const evening = main.getByRole('region', { name: '晚上总结' })
  await evening.getByRole('button', { name: '去填写' }).click()
  const dialog = main.getByRole('dialog', { name: '每日计划与总结' })
  // No field is clicked first, so this passes only if the dialog puts the focus in 今天完成了什么 when it
  // opens.
  await main.keyboard.type('订单都发了')
  expect(await dialog.getByLabel('今天完成了什么').inputValue()).toBe('订单都发了')
  await dialog.getByLabel('明天跟进').fill('问仓库样品')

  // Only the evening part is refused, and only once, so the second save goes through without
  // clearing the fault.
  await client.service.fault({ path: '/api/plan/daily/*/evening', status: 422, times: 1 })
  await dialog.getByRole('button', { name: '保存' }).click()
  await dialog.getByText('其余内容已保存').waitFor()

  await client.tray().choose(/^消息中心/)
  // Without this wait, the check below could read the old dialog instead of the restored one.
  await dialog.waitFor({ state: 'detached' })
  await client.openScreen('plans/notes')
  expect(await dialog.getByLabel('明天跟进').inputValue()).toBe('问仓库样品')
  await dialog.getByRole('button', { name: '保存' }).click()
  await main.getByText('每日计划已保存').waitFor()
  await evening.getByText('问仓库样品').waitFor()
  await main.getByText('晚总结已经写了').waitFor()

  await main.getByRole('button', { name: '后一天' }).click()
  await evening.getByText('这一天还没写晚总结').waitFor()
})

test("a boss can assign a plan item to a colleague, and it appears in the colleague's plan", async ({
  client,
}) => {
  await client.login('顾明岩')
  const main = await client.openScreen('plans/schedule')
  await main.getByRole('button', { name: '派给下属' }).click()
  const dialog = main.getByRole('dialog', { name: '派给下属' })
  await dialog.getByLabel('派给谁').click()
  await main.getByRole('option', { name: '孟岩' }).click()
  await dialog.getByLabel('计划标题').fill('拍保温杯的主图')
  await dialog.getByRole('button', { name: '派下去' }).click()
  await main.getByText('已派给下属').waitFor()

  await client.openScreen('plans/members')
  await main.getByRole('button', { name: /^孟岩/ }).click()
  await main.getByText('孟岩的早晚计划').waitFor()
  await main.getByRole('row').filter({ hasText: '拍保温杯的主图' }).click()
  const item = main.getByRole('dialog', { name: '拍保温杯的主图' })
  await item.getByText('顾明岩').waitFor()
})
