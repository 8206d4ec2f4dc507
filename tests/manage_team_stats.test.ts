/*
 * Tests the ranking in its complete state, sorted and with a person's details open, and then with
 * one request refused.
 */
import { expect } from 'vitest'
import { test } from './harness'

test("the ranking of all companies' people can be sorted, opens a person's tasks, and is marked as incomplete if a request fails", async ({
  client,
}) => {
  await client.login('沈书岚')
  const main = await client.openScreen('manage/team_stats')
  const ranking = main.getByRole('region', { name: '人效排行' })
  const rows = ranking.locator('tbody tr')
  await rows.filter({ hasText: '程小溪' }).filter({ hasText: '橙溪' }).waitFor()
  // The number of rows in the complete ranking. It must be lower after the refused request and the
  // same again after the retry.
  const inAll = await rows.count()
  await main.getByRole('img', { name: /^所选周期逐周办件量/ }).waitFor()

  await main.getByText('按及时率').click()
  // `parseFloat` stops at the percent sign, so `85%` becomes 85.
  const rates = async () => (await rows.getByText(/%$/).allTextContents()).map(parseFloat)
  await expect.poll(async () => (await rates())[0]).toBe(100)

  await rows.filter({ hasText: '程小溪' }).getByRole('button', { name: '看明细' }).click()
  const drawer = main.getByRole('dialog', { name: '程小溪的任务明细' })
  await drawer.getByRole('row').filter({ hasText: '核对推广账单' }).getByText('逾期').waitFor()
  await drawer.getByRole('button', { name: '关闭' }).last().click()

  // One request for members fails, so the people it would have returned are absent until the
  // retry.
  await client.service.fault({ path: '/api/team/members', status: 403, times: 1 })
  await main.getByRole('button', { name: '刷新', exact: true }).click()
  await ranking.getByText('排行不完整：没有权限查看。').waitFor()
  expect(await rows.count()).toBeLessThan(inAll)
  await main.getByRole('button', { name: '导出排行' }).and(main.locator(':disabled')).waitFor()
  await ranking.getByRole('button', { name: '重试' }).click()
  await expect.poll(() => rows.count()).toBe(inAll)
})
