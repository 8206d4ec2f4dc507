/*
 * Takes the rows of one task through handling, sending back and acceptance, while a direct call
 * changes one row behind the dialog's back. `callApi` finds and approves the task and handles that
 * row; the rest goes through the screen with `tick` and `confirm`. The steps build on each other,
 * so the counts further down depend on the ten rows ticked at the start.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import type { Rec } from '../src/core/tools/readers'
import { cardRowsOf, rowRef } from '../src/renderer/areas/tasks/shared/card_rows'
import { test } from './harness'

const dialog = (main: Page) => main.getByRole('dialog')
const row = (main: Page, state: string) => main.locator('.card-rows tbody tr', { hasText: state })
const callApi = (main: Page, path: string, request: { params?: Rec; body?: Rec } = {}) =>
  main.evaluate(async (options) => (await mv.api(options)).data as Rec, {
    method: request.body ? 'POST' : 'GET',
    path: `/api/plan/todo${path}`,
    ...request,
  } as const)

/**
 * Waits for the message and then for the dialog to go, so that the next step can't find the old
 * dialog.
 */
async function confirm(main: Page, done: string) {
  await dialog(main).getByRole('button', { name: '确认' }).click()
  await main.getByText(done, { exact: true }).waitFor()
  await dialog(main).waitFor({ state: 'hidden' })
}

/**
 * Each `nth(at)` is looked up anew, so ticking a row must not change which rows contain `state`.
 */
async function tick(main: Page, state: string, count: number) {
  const boxes = row(main, state).getByRole('checkbox')
  for (let at = 0; at < count; at += 1) await boxes.nth(at).check()
}

test('rows of a task can be handled and accepted in batches or sent back, and a row that was just handled elsewhere is skipped', async ({
  client,
}) => {
  const main = await client.login('顾明岩')
  const { items } = await callApi(main, '', {
    params: { scope: 'all', status: 'open', limit: 200 },
  })
  const task = (items as { id: number; module: string; has_rows: boolean }[]).find(
    ({ module, has_rows }) => module === '商品处理' && has_rows,
  )
  if (!task) throw new Error('no task with rows')
  await callApi(main, `/${task.id}/approve`, { body: { note: '' } })
  const rows = cardRowsOf((await callApi(main, `/${task.id}`)).rows)
  await main.evaluate((link) => mv.openLink(link), `/plan/todo/${task.id}`)

  await main.getByLabel('搜索卡内行').fill('清仓、调拨或保留')
  await tick(main, '待办理', 10)
  await client.service.fault({ path: '/api/plan/todo/rule-forms', held: true })
  await main.getByRole('toolbar').getByRole('button', { name: '填写结果' }).click()
  await dialog(main).waitFor()
  await client.service.clearFaults()
  // The first field is focused although it appears only after the dialog.
  await dialog(main).locator('input:focus').waitFor()
  await dialog(main).getByText('保留', { exact: true }).click()
  await dialog(main).getByLabel('说明').fill('春节后还能卖')
  // Enter neither toggles the switch nor submits the form; Space toggles it.
  const notified = dialog(main).getByRole('switch', { name: '已通知仓库' })
  await notified.press('Enter')
  expect(await notified.getAttribute('aria-checked')).toBe('false')
  await notified.press('Space')
  expect(await notified.getAttribute('aria-checked')).toBe('true')

  const name = await row(main, '待办理').first().locator('strong').innerText()
  // The screen gives only the name of the product, so the matching row of the API is found by that
  // name and the rule.
  const taken = rows.find(
    ({ columns, ruleId }) => columns.商品 === name && ruleId === 'goods_stale',
  )
  if (!taken) throw new Error(`no row ${name}`)
  await callApi(main, `/${task.id}/rows/handle`, {
    body: {
      rows: [rowRef(taken)],
      result: '',
      form_values: { decision: 'transfer', until: '', note: '' },
    },
  })
  // The first confirmation is not carried out. One of the ten ticked rows was handled by the call
  // above, so the dialog stays open with its text and offers the other 10 - 1 = 9.
  await dialog(main).getByRole('button', { name: '确认' }).click()
  await dialog(main).getByText('确认后只办其余 9 行').waitFor()
  expect(await dialog(main).getByLabel('说明').inputValue()).toBe('春节后还能卖')
  await confirm(main, '已填写这一行的办理结果')
  await expect.poll(() => row(main, '春节后还能卖').count()).toBe(9)

  await row(main, '待验收').first().getByRole('button', { name: '退回' }).click()
  await dialog(main).getByLabel('退回原因').fill('写清放到哪个仓')
  await confirm(main, '已退回重做')
  // Ten rows were waiting for acceptance, nine handled in the dialog and one through the API.
  // Sending one back leaves nine.
  await expect.poll(() => row(main, '待验收').count()).toBe(9)
  await tick(main, '待验收', 2)
  await main.getByRole('toolbar').getByRole('button', { name: '验收通过' }).click()
  await confirm(main, '已验收通过')
  await main.getByText('已完成 2 / ').waitFor()
  expect(await main.getByLabel('搜索卡内行').inputValue()).toBe('清仓、调拨或保留')
})
