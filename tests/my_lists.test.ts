/*
 * Tests the to-do lists as an operator and as a boss. The operator searches, opens a row and
 * handles several at once, and the boss confirms or declines. Between these steps the tests
 * refresh, fail or delay requests and switch screens, then check that selection, typed text and a
 * way back are still there. The locators are evaluated again at each use, so they also hold after
 * the page has redrawn its rows.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { test } from './harness'

/**
 * Counts only table rows with a .td-what cell and leaves out any others in the grid.
 */
const rows = (main: Page) => main.getByRole('grid', { name: '清单行' }).locator('tr:has(.td-what)')
const list = (main: Page, name: string) =>
  main.getByRole('region', { name: '我的清单' }).getByRole('button', { name })
const click = (main: Page, name: string) =>
  main.getByRole('button', { name, exact: true }).first().click()

test('an operator can search a list and handle several rows at once, and a refresh or failure loses neither selection nor text', async ({
  client,
}) => {
  const main = await client.login('程小溪')
  await main.getByRole('button', { name: '待办清单' }).click()
  await list(main, '推广轮次').click()

  // Searching scrolls back to the top.
  const search = main.getByRole('textbox', { name: '搜索' })
  // Scrolls down first. Otherwise scrollTop would be 0 even if searching didn't scroll.
  await rows(main).last().scrollIntoViewIfNeeded()
  await search.fill('橙溪')
  await expect.poll(() => main.locator('.rows').evaluate((pane) => pane.scrollTop)).toBe(0)
  await search.clear()

  const first = rows(main).filter({ hasText: '待接单' }).first()
  // The drawer is found by this text, so it is read before the row is opened.
  const name = await first.locator('.td-what').innerText()

  // Opens a row in the drawer, with its task.
  await first.getByRole('button', { name: '查看' }).click()
  const drawer = main.getByRole('dialog', { name })
  await drawer.getByRole('tab', { name: '处理任务' }).click()
  await drawer
    .getByText(/^T-\d+/)
    .first()
    .waitFor()
  await main.keyboard.press('Escape')
  await drawer.waitFor({ state: 'detached' })

  // Handles several rows at once. A refresh or a failed request keeps selection and text.
  const open = rows(main).filter({ hasText: '待接单' })
  // Takes up to three rows, or fewer if the list has fewer: with two open rows, both are checked.
  const count = Math.min(3, await open.count())
  for (let at = 0; at < count; at += 1) await open.nth(at).getByRole('checkbox').check()
  await click(main, '批量已办')
  const note = main.getByPlaceholder('做了哪些、结果怎样（选填）')
  await note.fill('今天都催过了')
  await main.evaluate(() => mv.pollNow())
  // Only the first submission fails. The second is sent without checking the rows or typing the
  // note again, so it succeeds only if both were kept.
  await client.service.fault({ path: '/api/plan/theme-lists/*/handle', status: 500, times: 1 })
  await click(main, '提交')
  await main.getByRole('dialog').getByRole('alert').waitFor()
  expect(await note.inputValue()).toBe('今天都催过了')
  await click(main, '提交')
  await main.getByText(/后台实际办理 \d+ 项任务/).waitFor()
  await main.getByText('已选 0 件', { exact: true }).waitFor()
  // The button is disabled now, so the reason for that gets the focus.
  await main.locator('[aria-label=先勾选要办的行]:focus').waitFor()

  // Half-written feedback is kept while another screen is open.
  await client.openScreen('tasks/my_lists')
  const feedback = main.getByRole('textbox', { name: '现场反馈' })
  await feedback.fill('供应商说推迟 5 天')
  await client.openScreen('plans/schedule')
  await client.openScreen('tasks/my_lists')
  expect(await feedback.inputValue()).toBe('供应商说推迟 5 天')
})

test('a boss can confirm a whole list, and decline rows with a reason', async ({ client }) => {
  const main = await client.login('顾明岩')
  await main.getByRole('button', { name: '待办清单' }).click()
  await list(main, '商品处理').click()
  await click(main, '整批确认')
  await main.getByText('已整批确认').waitFor()
  await main.getByRole('button', { name: '整批确认' }).waitFor({ state: 'detached' })
  await rows(main).first().getByRole('checkbox').check()
  await click(main, '批量不办并填原因')
  await main.getByPlaceholder('为什么不做（必填）').fill('只剩两件，不值得')
  await click(main, '提交')
  await main.getByText(/后台实际定为不做 \d+ 项任务/).waitFor()
})

test('while the lists of the whole company are loading, the user can switch back to their own lists', async ({
  client,
}) => {
  const main = await client.login('程小溪')
  await client.openScreen('tasks/my_lists')
  await rows(main).first().waitFor()
  // Set only after the user's own rows are shown, so that it hits the request for the whole
  // company and not the first load. With times: 1, the request after switching back is answered
  // normally.
  await client.service.fault({ path: '/api/plan/theme-lists', silent: true, times: 1 })
  const scope = main.getByRole('radiogroup', { name: '范围' })
  await scope.getByText('全公司').click()
  // Makes sure that the loading state was reached before switching back.
  await main.getByText('正在取清单行').waitFor()
  await scope.getByText('只看我的').click()
  await rows(main).first().waitFor()
})
