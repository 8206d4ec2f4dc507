/*
 * Exports personal data while saving to the downloads folder is impossible, and checks that the
 * client doesn't let the user log out or quit before the file is saved. Once saving works again
 * and the file is stored, quitting goes through without a question.
 */
import { rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect } from 'vitest'
import { test } from './harness'

test('logging out and quitting ask for confirmation while a file that the service provides only once is unsaved', async ({
  client,
}) => {
  await client.login('周予安')
  const main = await client.openScreen('manage/privacy')
  const downloads = join(client.dataFolder, 'downloads')
  // A plain file in place of the folder makes saving fail until it is removed below.
  await writeFile(downloads, '')
  await main.getByRole('button', { name: '导出文件' }).first().click()
  const exportDialog = main.getByRole('dialog', { name: '导出个人数据' })
  await exportDialog.getByRole('button', { name: '导出文件' }).click()
  await exportDialog.getByText('没有保存到「下载」').waitFor()
  await exportDialog.getByRole('button', { name: '取消' }).click()
  // Leaves the screen of the export, so the questions below must come up on a different one.
  await client.openScreen('plans/schedule')

  const question = main.getByRole('dialog', { name: '还有 1 份个人数据文件没保存' })
  const stay = async () => {
    await question.getByRole('button', { name: '先不离开' }).click()
    await question.waitFor({ state: 'detached' })
  }
  await main.getByRole('button', { name: '账号菜单' }).click()
  await main.getByRole('button', { name: '退出登录' }).click()
  await stay()
  await client.tray().choose(/^退出/)
  await stay()

  await rm(downloads)
  await client.openScreen('manage/privacy')
  await main.getByRole('button', { name: '保存文件' }).click()
  await exportDialog.getByRole('button', { name: '保存文件' }).click()
  // The file must have contents, not just exist.
  expect(await client.download(/个人数据_.+\.json/)).not.toBe('')
  await client.tray().choose(/^退出/)
  await client.ended()
})
