import { expect } from 'vitest'
import { test } from './harness'
import { mouseOn } from './mouse'

test('a row of the operation log opens right after typing a search, and the export has a Chinese file name', async ({
  client,
}) => {
  await client.login('周予安')
  const main = await client.openScreen('manage/oplog')
  const row = main.getByRole('grid', { name: '记录列表' }).locator('tbody tr').nth(2)
  await row.waitFor()

  // The click that leaves the search box also opens the row.
  await main.getByRole('textbox', { name: '关键字' }).click()
  await main.keyboard.type('客户端')
  await mouseOn(main).click(row)
  const details = main.getByRole('dialog', { name: /^操作详情/ })
  await details.waitFor()
  const isLoading = async () =>
    (await client.service.requests()).some(({ query }) => query.q === '客户端')
  await expect.poll(isLoading).toBe(true)
  await main.keyboard.press('Escape')
  await details.waitFor({ state: 'hidden' })

  await main.getByRole('button', { name: '导出日志' }).click()
  expect(await client.download(/操作日志_\d{8}-\d{8}\.csv/)).toContain('"操作人"')
})
