/*
 * Checks the operation log where focus matters: a click that also ends the typing of a search, and
 * a button that must keep the focus after a failure. The results are read from the page, the
 * service's recorded requests and the downloaded file.
 */
import { expect } from 'vitest'
import { test } from './harness'
import { mouseOn } from './mouse'

test('in the operation log, a row opens at the first click after typing a search, and the log can be exported', async ({
  client,
}) => {
  await client.login('周予安')
  const main = await client.openScreen('manage/oplog')
  const row = main.getByRole('grid', { name: '记录列表' }).locator('tbody tr').nth(2)
  await row.waitFor()

  await main.getByRole('textbox', { name: '关键字' }).click()
  // Types into whatever has the focus, so the box is clicked first.
  await main.keyboard.type('客户端')
  // This click also takes the focus from the search box, which starts the search.
  await mouseOn(main).click(row)
  const details = main.getByRole('dialog', { name: /^操作详情/ })
  await details.waitFor()
  const hasSearched = async () =>
    (await client.service.requests()).some(({ query }) => query.q === '客户端')
  await expect.poll(hasSearched).toBe(true)
  await main.keyboard.press('Escape')
  await details.waitFor({ state: 'hidden' })

  await main.getByRole('button', { name: '导出日志' }).click()
  expect(await client.download(/操作日志_\d{8}-\d{8}\.csv/)).toContain('"操作人"')
})

test('if older log entries fail to load, the reason appears below the button, which keeps the focus', async ({
  client,
}) => {
  await client.login('周予安')
  const main = await client.openScreen('manage/oplog')
  const older = main.getByRole('button', { name: '加载更早的记录' })
  await older.waitFor()
  // Has no limit on its uses, so loading keeps failing until clearFaults.
  await client.service.fault({ path: '/api/admin/oplog', status: 500 })
  await older.press('Enter')
  await main.getByRole('status').getByText('数据服务报错').waitFor()
  await client.service.clearFaults()
  // Retries with the next key.
  await main.keyboard.press('Enter')
  await main.getByRole('status').getByText('数据服务报错').waitFor({ state: 'detached' })
})
