/*
 * Creates and deletes a weekly question for the assistant, then deletes one of its memories. Both
 * parts find their row by a fragment of its text and confirm the deletion in a second step, after
 * which the row has to be gone.
 */
import { expect } from 'vitest'
import { TIMEOUT_MS, test } from './harness'

test('a weekly question to the assistant can be created and deleted, and a memory of the assistant can be deleted', async ({
  client,
}) => {
  await client.login('程小溪')
  const main = await client.openScreen('assistant/questions')
  await main.getByRole('button', { name: '新建' }).click()
  const dialog = main.getByRole('dialog', { name: '新建定时问题' })
  await dialog.getByLabel('问题').fill('本周新增客户有几个下了第二单')
  // 每天 and 周一 are the values shown at first; clicking them opens the choices.
  await dialog.getByText('每天').click()
  await main.getByRole('option', { name: '每周' }).click()
  await dialog.getByText('周一').click()
  await main.getByRole('option', { name: '周五' }).click()
  await dialog.getByRole('button', { name: '保存' }).click()
  const added = main.getByRole('row', { name: /第二单/ })
  await added.getByText('周五').waitFor()
  await added.getByRole('button', { name: '删除' }).click()
  await main.getByRole('dialog').getByRole('button', { name: '删除' }).click()
  await expect.poll(() => added.count(), TIMEOUT_MS).toBe(0)

  await client.openScreen('assistant/memories')
  const memory = main.getByRole('row', { name: /不要小数/ })
  await memory.getByRole('button', { name: '删除' }).click()
  await main.getByRole('button', { name: '删掉' }).click()
  // The new total shows that the list was updated, so the row can be counted once below, without
  // polling.
  await main.getByText(/^共 1 条/).waitFor()
  expect(await memory.count()).toBe(0)
})
