/*
 * Exports the operation log and checks that the CSV file is saved under its Chinese name with its
 * header.
 */
import { expect } from 'vitest'
import { test } from './harness'

test('a file arrives that the service names in Chinese', async ({ client }) => {
  await client.login('周予安')
  const main = await client.openScreen('manage/oplog')
  await main.getByRole('button', { name: '导出日志' }).click()
  expect(await client.download(/操作日志_\d{8}-\d{8}\.csv/)).toContain('"操作人"')
})
