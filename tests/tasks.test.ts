/*
 * Takes tasks through their life on the list screens: creating, blocking, reporting, nudging,
 * reassigning, submitting and judging them, alone or in a batch. Small helpers find a row by its
 * title or number, start an action on it and confirm the dialog that follows. Faults set on the
 * service make chosen requests fail, to show that typed text, old rows and selections outlast a
 * failure.
 */
import type { Locator, Page } from 'playwright-core'
import { expect } from 'vitest'
import { test } from './harness'
import { mouseOn } from './mouse'

const rows = (main: Page) => main.locator('.data-table tbody tr')
/**
 * Matches any text in the row, so callers can pass a title, a number such as T-12, or just T- to
 * wait for the first rows.
 */
const row = (main: Page, title: string) => rows(main).filter({ hasText: title })
const dialog = (main: Page) => main.getByRole('dialog')
const button = (where: Page | Locator, name: string) =>
  where.getByRole('button', { name, exact: true })

/** The number of the first task, such as T-12, to find its row again. */
const numberOf = async (tasks: Locator) => /T-\d+/.exec(await tasks.first().innerText())?.[0] ?? ''

/** Clicks an action of a row, either as a button or in the menu 更多. */
async function act(main: Page, title: string, action: string) {
  const taskRow = row(main, title)
  const first = taskRow.getByRole('button', { name: action, exact: true })
  // Answers at once instead of waiting, so the row should be on the screen already. Without a
  // visible button, the action is looked for in the menu.
  if (await first.isVisible()) return first.click()
  await taskRow.getByRole('button', { name: '更多' }).click()
  return taskRow.getByRole('menuitem', { name: action, exact: true }).click()
}

async function chooseReason(main: Page, reason: string) {
  await dialog(main).getByText('先选一个原因').click()
  await main.getByRole('option', { name: reason }).click()
}

/**
 * Waits for the dialog to close as well as for the message. The helpers accept any open dialog, so
 * the next step could otherwise work on the old one.
 */
async function confirm(main: Page, done: string) {
  await button(dialog(main), '确认').click()
  await main.getByText(done, { exact: true }).waitFor()
  await dialog(main).waitFor({ state: 'hidden' })
}

test('a task can be created, blocked, reported on, submitted and declined, and failed requests keep the typed text', async ({
  client,
}) => {
  await client.login('程小溪')
  const main = await client.openScreen('tasks/single')
  const title = '核对上周退款订单'
  await button(main, '新建任务').click()
  await dialog(main).getByLabel('任务标题').fill(title)
  // Fails one request only, so that the same button succeeds the second time with the text still
  // in place.
  await client.service.fault({ path: '/api/plan/todo', method: 'POST', status: 500, times: 1 })
  await button(dialog(main), '创建').click()
  await dialog(main).getByRole('alert').getByText('数据服务暂时不可用').waitFor()
  expect(await dialog(main).getByLabel('任务标题').inputValue()).toBe(title)
  await button(dialog(main), '创建').click()
  await row(main, title).getByText('进行中').waitFor()

  await act(main, title, '阻塞')
  await chooseReason(main, '等老板拍板')
  await confirm(main, '已阻塞')
  await row(main, title).getByText('阻塞').waitFor()
  await act(main, title, '继续处理')
  await confirm(main, '已继续处理')

  await act(main, title, '回报')
  const note = '退款单已对完，差 2 笔'
  await dialog(main).getByLabel('做了什么').fill(note)
  // The star stands for the number of the task. The detail in the body is what the dialog must
  // show as the reason.
  await client.service.fault({
    path: '/api/plan/todo/*/report',
    status: 409,
    body: { detail: '刚才有人改过，请再看一眼' },
    times: 1,
  })
  await button(dialog(main), '确认').click()
  await dialog(main).getByRole('alert').getByText('刚才有人改过').waitFor()
  expect(await dialog(main).getByLabel('做了什么').inputValue()).toBe(note)
  await confirm(main, '已回报进展')
  await act(main, title, '提交')
  await confirm(main, '已提交验收')
  await row(main, title).getByText('待验收').waitFor()

  // The number is read now, because the row loses the button that identifies it as soon as the
  // task is accepted.
  const number = await numberOf(rows(main).filter({ has: button(main, '接单') }))
  await act(main, number, '接单')
  await confirm(main, '已接单')
  await act(main, number, '申请不做')
  await chooseReason(main, '不划算')
  await confirm(main, '已申请不做')
  await row(main, number).getByText('待验收').waitFor()
})

test('tasks assigned to others can be nudged, one by one or in a batch, and reassigned', async ({
  client,
}) => {
  await client.login('顾明岩')
  const main = await client.openScreen('tasks/dispatched')
  await row(main, 'T-').first().waitFor()
  const nudgeable = rows(main).filter({
    has: main.locator('button:enabled', { hasText: '催办' }),
  })
  // Kept as numbers, since a nudge can change which rows still have an enabled button and so shift
  // the positions.
  const [first, second] = [await numberOf(nudgeable), await numberOf(nudgeable.nth(1))]
  const company = row(main, first).getByRole('link', { name: '素岩' })
  await expect
    .poll(() => company.evaluate((it) => getComputedStyle(it).textDecorationLine))
    .toBe('underline')

  // The reload after the nudge fails, but the old rows stay.
  await client.service.fault({ path: '/api/plan/todo', status: 503 })
  await button(row(main, first), '催办').click()
  await main.getByText('已催办：').waitFor()
  await button(main, '重试').waitFor()
  // The fault was set without a count and goes on until it is cleared, so the retry can only work
  // after this.
  await client.service.clearFaults()
  await button(main, '重试').click()
  await button(main, '重试').waitFor({ state: 'hidden' })
  await button(row(main, first), '催办').click()
  await main.getByText('一小时内已经催过了').waitFor()

  // A click beside the checkbox, but in its cell, selects the task and doesn't open it.
  for (const number of [first, second]) {
    const cell = await row(main, number).locator('td').first().boundingBox()
    // The point is 3 pixels in from the corner of the cell, so it misses the checkbox itself.
    await mouseOn(main).click({ x: (cell?.x ?? 0) + 3, y: (cell?.y ?? 0) + 3 })
    expect(await row(main, number).getByRole('checkbox').isChecked()).toBe(true)
  }
  await button(main, '批量催办').click()
  // Of the two selected tasks, the first was nudged a moment ago and is refused, while the second
  // succeeds. So only the first stays selected, with its reason.
  await main.getByText('1 件没催成，').waitFor()
  await row(main, first).getByText('没办成：一小时内已经催过了').waitFor()
  expect(await row(main, first).getByRole('checkbox').isChecked()).toBe(true)
  expect(await row(main, second).getByRole('checkbox').isChecked()).toBe(false)

  await act(main, second, '改派')
  await dialog(main).getByLabel('分给谁').click()
  const colleague = main.getByRole('option').last()
  // An option has more text after the name, separated by a dot, and the row is searched for the
  // name alone.
  const name = (await colleague.innerText()).split(' · ')[0] ?? ''
  await colleague.click()
  await confirm(main, '已改派')
  await row(main, second).getByText(name).waitFor()
})

test('tasks that fail in a batch stay selected and show the reason', async ({ client }) => {
  await client.login('程小溪')
  const main = await client.openScreen('tasks/single')
  // Rows have to be there before all are ticked, or the count taken below would be too low.
  await row(main, 'T-').first().waitFor()
  await main.getByRole('checkbox', { name: '全选' }).check()
  const ticked = main.locator('tr.ticked')
  const before = await ticked.count()

  // A new reminder must not change the selection.
  await client.service.remind({ person: 'operator', title: '老客户等报价' })
  // Fetches the reminder right away, while the tasks are selected, instead of waiting for the next
  // regular poll.
  await main.evaluate(() => mv.pollNow())
  await button(main, '批量提交').click()
  await dialog(main).getByLabel('说明').fill('都办完了')
  await button(dialog(main), '执行').click()
  await dialog(main).getByRole('alert').getByText('没办成').waitFor()
  expect(await dialog(main).getByLabel('说明').inputValue()).toBe('都办完了')
  await button(dialog(main), '取消').click()
  // The dialog still holds the typed note, so cancelling it asks first, and this answers that the
  // note may go.
  await button(dialog(main), '放弃').click()
  await expect.poll(() => ticked.count()).toBeLessThan(before)
  // With the check above, this means that some tasks were submitted and others failed, and only
  // those that failed stay ticked.
  expect(await ticked.count()).toBeGreaterThan(0)
  await ticked.getByText('没办成：').first().waitFor()
})

test('ended tasks show whether they were effective, and can be filtered by how they were closed', async ({
  client,
}) => {
  await client.login('顾明岩')
  // No status is given here: the fault just supplies a fixed verdict. It is set before the screen
  // is opened, so that the first load already gets it.
  await client.service.fault({
    path: '/api/plan/todo/*/recheck',
    body: { nodes: [{ recheck_day: 7, verdict_label: '有效' }] },
  })
  const main = await client.openScreen('tasks/ended')
  await rows(main).getByText('见效', { exact: true }).first().waitFor()
  await main.getByRole('button', { name: /^申请不做/ }).click()
  // The set reduces the second column to its distinct texts. It equals this one only if at least
  // one row is left and no other kind of ending is among them.
  await expect
    .poll(async () => new Set(await rows(main).locator('td:nth-child(2)').allInnerTexts()))
    .toEqual(new Set(['不做']))
})
