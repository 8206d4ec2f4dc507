/*
 * Checks that a new quote is added to the text that the service has at that moment, not to the one
 * loaded with the screen.
 */
import { expect } from 'vitest'
import { test } from './harness'

test('adding a quote keeps the one that somebody else has just added', async ({ client }) => {
  await client.login('沈书岚')
  const main = await client.openScreen('manage/quotes')
  const rows = main.getByRole('region', { name: '寄语列表' }).locator('tbody tr')
  await expect.poll(() => rows.count()).toBe(4)

  await main.getByRole('button', { name: '加一句' }).click()
  const form = main.getByRole('dialog', { name: '写一句寄语' })
  await form.getByLabel('文案').fill('#今天也好')
  await main.keyboard.press('Enter')
  await form.getByText('不能以「#」开头，这样的行不会显示').waitFor()

  const line = '先谢谢帮忙的人'
  // Plays the other person, who puts a line at the top while the form is open.
  await main.evaluate(async (added) => {
    const path = '/api/admin/quotes'
    const { data } = await window.mv.api({ method: 'GET', path })
    const { text } = data as { text: string }
    await window.mv.api({ method: 'PUT', path, body: { text: `${added}\n${text}` } })
  }, line)
  await form.getByLabel('文案').fill('今天也好')
  await main.keyboard.press('Enter')
  await main.getByText('已加一句').waitFor()
  // The 4 quotes from the start, the other person's and the new one make 6. Saving the text loaded
  // earlier would give 5.
  await expect.poll(() => rows.count()).toBe(6)
  await rows.first().getByText(line).waitFor()
})
