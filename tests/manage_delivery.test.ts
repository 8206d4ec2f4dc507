import { expect } from 'vitest'
import { test } from './harness'

test("an administrator can release a quarantined reminder, also after a failed attempt; head office can't see the quarantine", async ({
  client,
}) => {
  await client.login('周予安')
  const main = await client.openScreen('manage/delivery')
  const quarantine = main.getByRole('region', { name: '隔离区' })
  const stuck = quarantine.getByRole('row').filter({ hasText: '企业微信没有绑定' })
  await main.getByText('11 组规则 × 6 个收件身份').waitFor()

  await client.service.fault({ path: '/api/admin/hub/quarantine/*', status: 500, times: 1 })
  await stuck.getByRole('button', { name: '放行' }).click()
  const question = main.getByRole('dialog', { name: '放行隔离提醒' })
  await question.getByText('经营分析 · 墨棠 · 企业微信没有绑定').waitFor()
  await question.getByRole('button', { name: '确定放行' }).click()
  await question.getByText('数据服务报错，请稍后刷新').waitFor()
  await question.getByRole('button', { name: '确定放行' }).click()
  await main.getByText('已提交补发，接收人数 4 人').waitFor()
  await stuck.waitFor({ state: 'detached' })
  // The row was removed with its focused button, so the list gets the focus.
  await quarantine.locator('table:focus').waitFor()

  // The home page shows the new number of quarantined reminders.
  await main.getByRole('button', { name: '工作首页' }).click()
  await main.getByText('当前载入 2 条').waitFor()

  await client.logout()
  await client.login('沈书岚')
  await client.openScreen('manage/delivery')
  await main.getByText('没有权限查看隔离记录').waitFor()
  expect(await main.getByRole('button', { name: '放行' }).count()).toBe(0)

  // The service doesn't provide a list of data sources.
  await client.openScreen('manage/sources')
  await main.getByText(/^数据源清单暂未提供/).waitFor()
  expect(await main.getByLabel('搜索数据源').isDisabled()).toBe(true)
})
