/*
 * Checks how the client reacts to the repeated key-down events of a held key, on a button, in a
 * table and in a text box. `hold` produces these events, and the test compares the requests,
 * checked rows or text that result with those of a single press.
 */
import type { Locator, Page } from 'playwright-core'
import { expect } from 'vitest'
import { TIMEOUT_MS, test } from './harness'

const REPEATS = 9

/** Holds a key down, so that it repeats. The repeats start once `opened` is visible. */
async function hold(page: Page, key: string, opened?: Locator) {
  await page.keyboard.down(key)
  await opened?.waitFor()
  // Playwright marks a further `down` as a repeat as long as the key hasn't been released.
  for (let time = 0; time < REPEATS; time += 1) await page.keyboard.down(key)
  await page.keyboard.up(key)
}

test('a held Enter or Space acts only once, but a held Shift+Enter adds several lines to a question', async ({
  client,
}) => {
  await client.login('顾明岩')
  const main = await client.openScreen('team/execution')
  const nudge = main.getByRole('button', { name: '一键催办' })
  await expect.poll(() => nudge.isEnabled(), TIMEOUT_MS).toBe(true)
  await nudge.focus()
  const question = main.getByRole('dialog')
  // Matches the button only while it has the focus, so the repeats of Enter reach it and would
  // confirm the question if they counted.
  const yes = question.getByRole('button', { name: '催办' }).and(main.locator(':focus'))
  await hold(main, 'Enter', yes)
  expect(await yes.isEnabled()).toBe(true)
  const nudges = async () =>
    (await client.service.requests()).filter(({ path }) => path === '/api/plan/duban/nudge').length
  expect(await nudges()).toBe(0)
  await main.keyboard.press('Enter')
  await question.waitFor({ state: 'detached' })
  expect(await nudges()).toBe(1)

  await client.openScreen('team/acceptance')
  await main.locator('tbody tr[data-index]').first().waitFor()
  await main.getByRole('grid').focus()
  await hold(main, ' ')
  // If each of the 1 + 9 key events toggled the row, the even number would leave it unchecked.
  expect(await main.locator('tbody').getByRole('checkbox', { checked: true }).count()).toBe(1)

  await client.openScreen('assistant/thread')
  const box = main.getByRole('textbox', { name: '问题' })
  await box.fill('演示长文')
  await hold(main, 'Enter', main.getByRole('button', { name: '停止生成' }))
  expect(await box.inputValue()).toBe('')
  await main.keyboard.down('Shift')
  await hold(main, 'Enter')
  await main.keyboard.up('Shift')
  expect(await box.inputValue()).toBe('\n'.repeat(1 + REPEATS))
})
