/*
 * Searches for a person on one screen, then grants and revokes a right on another, checking both
 * the message and the button in the person's row.
 */
import { expect } from 'vitest'
import { test } from './harness'

test('head office can find a person by their number, and grant and revoke the right to upload orders', async ({
  client,
}) => {
  await client.login('沈书岚')
  const main = await client.openScreen('manage/people')
  const rows = main.locator('tbody tr')
  await rows.filter({ hasText: '林一诺' }).waitFor()
  await main.getByLabel('搜索人员').fill('CX3032')
  // Polled, because the full list may still be there just after the typing.
  await expect.poll(() => rows.count()).toBe(1)
  await rows.getByText('未授权').waitFor()
  await rows.getByRole('button', { name: '详情' }).click()
  await main.getByRole('dialog', { name: '人员详情' }).getByText('cx3032@').waitFor()

  await client.openScreen('manage/grants')
  await main.getByText('订单上传授权（').click()
  const grant = rows.filter({ hasText: '林一诺' })
  // Names match by substring, so without `exact` this would also find 取消授权 once the right is
  // granted.
  await grant.getByRole('button', { name: '授权', exact: true }).click()
  await main.getByText('已授权「林一诺」使用订单上传').waitFor()
  await grant.getByRole('button', { name: '取消授权' }).click()
  await main.getByRole('button', { name: '确定取消' }).click()
  await main.getByText('已取消「林一诺」的订单上传授权').waitFor()
  await grant.getByRole('button', { name: '授权', exact: true }).waitFor()
})
