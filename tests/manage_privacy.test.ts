/*
 * Works through three requests about personal data: one is carried out as an erasure, one as an
 * export, and one is rejected. The number of open requests falls from 3 to 0 on the way. The first
 * two meet a failure before they succeed, a conflict reported by the service and a download that
 * can't be saved.
 */
import { rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect } from 'vitest'
import { test } from './harness'

test('an administrator can carry out or reject requests to erase or export personal data, and retry after a failure', async ({
  client,
}) => {
  await client.login('周予安')
  const main = await client.openScreen('manage/privacy')
  const rowOf = (name: string) => main.locator('tbody tr').filter({ hasText: name })
  await main.getByText('待处理 3 条').waitFor()

  await rowOf('秦砚秋').getByRole('button', { name: '删除数据' }).click()
  const eraseDialog = main.getByRole('dialog', { name: '删除个人数据' })
  await eraseDialog.getByText('将删除 42 条问答').waitFor()
  // The conflict is reported only once, so the confirmation after the new check succeeds.
  await client.service.fault({ path: '/api/admin/privacy/*/erase', status: 409, times: 1 })
  await eraseDialog.getByRole('button', { name: '确定删除' }).click()
  await eraseDialog.getByRole('button', { name: '重新核对' }).click()
  await eraseDialog.getByText('将删除 42 条问答').waitFor()
  // The focused button has disappeared, but the focus stays in the dialog.
  expect(await eraseDialog.locator(':focus').textContent()).toContain('取消')
  await eraseDialog.getByRole('button', { name: '确定删除' }).click()
  await main.getByText('待处理 2 条').waitFor()

  await rowOf('林一诺').getByRole('button', { name: '导出文件' }).click()
  const exportDialog = main.getByRole('dialog', { name: '导出个人数据' })
  // The service provides the file only once, so a failed save must not lose it.
  const downloads = join(client.dataFolder, 'downloads')
  // An empty file now has the name of the download folder, so nothing can be saved inside it.
  await writeFile(downloads, '')
  await exportDialog.getByRole('button', { name: '导出文件' }).click()
  await exportDialog.getByText('没有保存到「下载」').waitFor()
  await exportDialog.getByRole('button', { name: '取消' }).click()
  await rm(downloads)
  // The button is now called 保存文件 instead of 导出文件, as only the saving is left to do.
  await rowOf('林一诺').getByRole('button', { name: '保存文件' }).click()
  await exportDialog.getByRole('button', { name: '保存文件' }).click()
  expect(await client.download(/个人数据_林一诺\.json/)).toContain('林一诺')
  await main.getByText('待处理 1 条').waitFor()

  await rowOf('贺远').getByRole('button', { name: '驳回' }).click()
  await main.getByLabel('驳回原因').fill('已经离职')
  await main.keyboard.press('Enter')
  await main.getByText('待处理 0 条').waitFor()
})
