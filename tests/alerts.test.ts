/*
 * Drives the real screens through one long scenario against a service filled with 2,000 alerts.
 * Its steps build on each other: advice typed before the restart is what the later steps find,
 * save and look for in the exported sheet. Waiting for a text doubles as an assertion, since the
 * test fails if the text doesn't appear.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { test } from './harness'

/**
 * Without `exact`, Playwright would also match longer names that contain this one; `first` avoids
 * its error when several buttons match.
 */
const click = (main: Page, name: string) =>
  main.getByRole('button', { name, exact: true }).first().click()
const row = (main: Page, text: string) => main.locator('tbody tr').filter({ hasText: text }).first()

test('with 2,000 alerts, the alerts screen can search, copy details and export, and keeps unsaved advice after a restart', async ({
  client,
}) => {
  await client.service.reset(40, { alerts: 2000 })
  await client.login('沈书岚')
  const main = await client.openScreen('workbench/alerts')
  await row(main, '停单客户召回').getByText('5 家公司').waitFor()

  const search = main.getByPlaceholder('搜类型、公司、标题或正文')
  await search.fill('橙溪童品专营店')
  await row(main, '停单客户召回').click()
  const drawer = main.getByRole('dialog', { name: '停单客户召回' })
  const items = drawer.getByRole('grid', { name: '这类提醒' })
  await items.locator('tbody tr[data-index="1"]').click()
  await drawer.getByText('橙溪童品专营店有').waitFor()
  await drawer.getByRole('table', { name: '清单明细' }).getByText('没下单天数').waitFor()
  await click(main, '复制明细')
  await main.getByText('明细已复制').waitFor()

  // Closing the drawer or opening another row asks before unsaved advice is discarded. Opening
  // another screen or restarting the client keeps it.
  const advice = main.getByRole('textbox', { name: 'AI 建议' })
  // The line break matters, as the export must keep it within the cell's text.
  await advice.fill('1. 先联系停得最久的\n2. 再报活动价')
  await main.keyboard.press('Escape')
  await click(main, '继续填写')
  // The drawer covers the middle of the row.
  await row(main, '沉默预警').click({ position: { x: 20, y: 10 } })
  await click(main, '继续填写')
  await client.openScreen('plans/schedule')
  await client.restart()
  await client.openScreen('workbench/alerts')
  // The restart ends the old window, so its page is fetched anew.
  const again = await client.window('main')
  await row(again, '停单客户召回').click()
  await again.getByText('有未保存的改动').waitFor()
  await click(again, '保存建议')
  await again.getByText('建议已保存在本机').waitFor()
  await again.keyboard.press('Escape')
  await row(again, '停单客户召回').getByText('已回填').waitFor()

  await again.getByPlaceholder('搜类型、公司、标题或正文').fill('橙溪童品专营店')
  await click(again, '导出 Excel')
  const sheet = await client.download(/提醒聚合_\d{4}-\d\d-\d\d\.xlsx$/)
  const message = await again.getByText(/已导出 \d+ 条提醒为 xlsx/).innerText()
  // Splitting gives one piece more than there are rows, and the header is a row too: 3 alerts make
  // 4 rows and 5 pieces.
  expect(sheet.split('<row ')).toHaveLength(Number(/\d+/.exec(message)?.[0]) + 2)
  expect(sheet).toContain('1. 先联系停得最久的\n2. 再报活动价')
})
