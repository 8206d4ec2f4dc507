/*
 * Works through the lists on the `team` screens as a head office user or a boss, and checks the
 * results on the screen, in the service's record of requests, or by asking the service as a
 * colleague. A test logs in, opens a screen and then acts on table rows that it finds by their
 * text. Faults set on the service make chosen requests fail or hang, so a fault has to be in place
 * before the click that sends the request, and `clearFaults` ends it. The dialogs share names and
 * button labels, so the order in which they open and close matters for later lookups.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { test } from './harness'
import { mouseOn } from './mouse'

/**
 * Matches any part of a row's text, so a person, a shop or a status can each select rows. The
 * locator is evaluated anew on each use, so its count follows the list as rows disappear.
 */
const rows = (main: Page, text: string) => main.locator('tbody tr').filter({ hasText: text })
/**
 * A string name also matches longer labels that contain it. `first()` keeps Playwright from
 * throwing when several buttons match.
 */
const click = (main: Page, name: string | RegExp) =>
  main.getByRole('button', { name }).first().click()

test('head office can accept tasks in a batch, send a task back and assign the unassigned tasks of a shop', async ({
  client,
}) => {
  await client.service.reset(40, { person: 'operator', tasks: 200, pool: 300 })
  await client.login('沈书岚')
  const main = await client.openScreen('team/acceptance')

  // Accepts one person's tasks that the service has checked. A refresh and a failure keep them
  // selected.
  await main.getByPlaceholder('搜对象、店铺或提交人').fill('程小溪')
  // Read before the task is accepted, because the last step looks for the task by this text under
  // another login.
  const accepted = await rows(main, '程序已核对').first().locator('.td-what').innerText()
  await main.getByRole('checkbox', { name: '全选' }).check()
  const accept = main.getByRole('button', { name: '批量通过程序已核对的' })
  // If the label holds no digits, `exec` gives null and `count` becomes NaN, which fails the
  // comparison below instead of passing unnoticed.
  const count = Number(/\d+/.exec(await accept.innerText())?.[0])
  expect(count).toBeGreaterThanOrEqual(10)
  await main.evaluate(() => mv.pollNow())
  // `times: 1` makes only the first attempt fail, so the second click succeeds without
  // `clearFaults`. The message must then show the count that was read before the poll and the
  // failure.
  await client.service.fault({ path: '/api/plan/duban/accept-batch', status: 500, times: 1 })
  await accept.click()
  await main.getByText('数据服务暂时不可用').waitFor()
  await accept.click()
  await main.getByText(`已批量通过 ${String(count)} 件，跳过 0 件，失败 0 件`).waitFor()
  await main.getByText('已选 0 件').waitFor()

  const first = rows(main, '程小溪').first()
  await first.hover()
  await first.getByRole('button', { name: '退回' }).click()
  await main.getByPlaceholder('哪里没做对、要重做什么').fill('少一张改后的截图')
  // Keeps the button focused while its dialog closes, as happens when the response comes fast.
  await main.getByRole('button', { name: '确认退回' }).evaluate((button) => {
    const dialog = button.closest('.el-overlay') as Element
    // `attributeFilter` alone is enough to observe attributes. The overlay's class changes as the
    // dialog closes, and the callback then puts the focus back on the button.
    new MutationObserver(() => button.focus()).observe(dialog, { attributeFilter: ['class'] })
  })
  await click(main, '确认退回')
  await main.getByText('已退回，让负责人重做').waitFor()
  // The row was removed, so the list gets the focus.
  await main.locator('table:focus').waitFor()

  // Without `times`, the list keeps failing however often it is requested. The fault is therefore
  // cleared before 重试 is clicked.
  await client.service.fault({ path: '/api/plan/todo', status: 500 })
  await client.openScreen('team/pool')
  await main.getByText('待分配的行暂时没有取到').waitFor()
  await client.service.clearFaults()
  await click(main, '重试')
  const free = rows(main, '橙溪童品专营店')
  await free.first().waitFor()
  // The comparison with `free.count()` below needs all rows of the shop, so this waits until there
  // is nothing left to load.
  await main.getByText('加载更多待分配').waitFor({ state: 'detached' })
  await free.first().getByRole('button', { name: '整店派' }).click()
  const dialog = main.getByRole('dialog')
  await dialog.getByLabel('负责人').click()
  await main.getByRole('option', { name: '程小溪' }).click()
  await click(main, '确认派单')
  // Rows that the boss hasn't approved can't be assigned and stay selected.
  await main.getByText(/已批量派 \d+ 行/).waitFor()
  await main.getByText(/\d+ 行没派出去/).waitFor()
  const ticked = main.locator('tr.ticked')
  // Both counts are read again on each attempt, as the table may still be changing after the
  // messages. With 4 rows of the shop left, 4 must be ticked.
  await expect.poll(async () => (await ticked.count()) - (await free.count())).toBe(0)

  // The operator finds the accepted task among the ended ones.
  await client.logout()
  await client.login('程小溪')
  await client.openScreen('tasks/ended')
  await rows(main, accepted).first().waitFor()
})

test('a task that a colleague claims while it is being assigned stays with the colleague', async ({
  client,
}) => {
  await client.service.reset(40, { person: 'operator', pool: 30 })
  await client.login('沈书岚')
  const main = await client.openScreen('team/pool')
  // Rows that still wait for the boss can't be assigned, so the task to be claimed is taken from
  // the others.
  const free = rows(main, '橙溪童品专营店').filter({ hasNotText: '等老板拍板' })
  await free.first().getByRole('button', { name: '整店派' }).click()
  const taken = await free.first().locator('.td-what').innerText()
  // The colleague acts directly on the service while the assign dialog is already open. Claiming
  // the task before 整店派 was clicked could let the client leave it out from the start, and the
  // conflict wouldn't occur.
  const pool = await client.service.requestAs(
    '林一诺',
    'GET',
    '/api/plan/todo?scope=pool&limit=200',
  )
  // The title must equal the text in the table exactly. If no item matches, taking `id` from
  // undefined throws and ends the test here.
  const { id } = (pool?.items as { id: number; title: string }[]).find(
    ({ title }) => title === taken,
  ) as { id: number }
  await client.service.requestAs('林一诺', 'POST', `/api/plan/todo/${String(id)}/claim`)

  const dialog = main.getByRole('dialog')
  await dialog.getByLabel('负责人').click()
  await main.getByRole('option', { name: '程小溪' }).click()
  await click(main, '确认派单')
  // The semicolon before the 1 matters: without it, a message about 11 rows would match too.
  await main.getByText(/已批量派 \d+ 行；1 行已不在待分配里/).waitFor()
  // Asks the service instead of reading the screen, because the point is who owns the task after
  // both requests.
  const task = await client.service.requestAs('林一诺', 'GET', `/api/plan/todo/${String(id)}`)
  expect(task).toMatchObject({ status: 'in_progress', owner: { name: '林一诺' } })
})

test('a boss can nudge (催办) a colleague about all their tasks, export the results and change who is in charge of a shop', async ({
  client,
}) => {
  await client.login('顾明岩')
  const main = await client.openScreen('team/execution')
  // Counts the nudge requests recorded so far, not only new ones. The drawer part below therefore
  // compares with a count taken just before its clicks.
  const nudges = async () =>
    (await client.service.requests()).filter(({ path }) => path.endsWith('/nudge')).length
  // The second click of a double click must not send another nudge.
  await mouseOn(main).click(rows(main, '许青').first().getByRole('button', { name: '催办' }), 2)
  // `[1-9]\d*` doesn't accept a count of 0, so a nudge that reached no task makes this wait time
  // out.
  await main.getByText(/已催 [1-9]\d* 件/).waitFor()
  expect(await nudges()).toBe(1)

  // In the drawer, nudging asks for confirmation. A double click must not confirm it.
  await rows(main, '孟岩').first().locator('.td-what').click()
  const before = await nudges()
  // The button is disabled until the colleague's tasks have loaded.
  const nudgeAll = main
    .getByRole('dialog')
    .getByRole('button', { name: '一键催办', disabled: false })
  await mouseOn(main).click(nudgeAll, 2)
  // The drawer is a dialog too, so the question is told apart by its title, such as 催办 3 件？
  const question = main.getByRole('dialog', { name: /^催办 \d+ 件？$/ })
  await question.waitFor()
  expect(await nudges()).toBe(before)
  // Searched within the question, because the name 催办 would also match 一键催办 in the drawer.
  await question.getByRole('button', { name: '催办' }).click()
  await main.getByText(/后台已催 [1-9]\d* 件/).waitFor()
  // The question has to be gone before Escape is pressed, or it could take the key itself.
  await question.waitFor({ state: 'detached' })
  await main.keyboard.press('Escape')

  await main.getByText('近 30 天').click()
  await click(main, '导出成绩单')
  await main.getByText(/已导出成绩单 \d+ 行/).waitFor()

  await client.openScreen('team/owners')
  const shop = rows(main, '素岩礼品定制店')
  await shop.hover()
  await shop.getByRole('button', { name: '改派' }).click()
  await main.getByRole('dialog').getByText('孟岩').click()
  await click(main, '保存')
  await main.getByText(/已保存负责人；自动派 [1-9]\d* 行/).waitFor()
  await shop.getByText('孟岩').first().waitFor()
})

test('a form that was closed while saving can be reopened if saving fails, even after another form was opened', async ({
  client,
}) => {
  await client.login('顾明岩')
  const main = await client.openScreen('team/acceptance')
  // Stands for whichever form is visible at the moment, so the same locator serves both screens.
  // Because of `:visible`, waiting for `detached` also ends when a form is merely hidden.
  const dialog = main.locator('.td-dialog:visible')
  // Submits the open form and cancels it while its request is held. The request stays pending
  // until `clearFaults`, which makes it fail with status 500.
  const leaveWhileSaving = async (path: string) => {
    await client.service.fault({ path, held: true, status: 500, times: 1 })
    await dialog.locator('[type=submit]').click()
    await dialog.getByRole('button', { name: '取消' }).click()
    await dialog.waitFor({ state: 'detached' })
  }

  // Leaves the form open with the reason filled in, so that the caller decides whether to submit
  // or leave it.
  const sendBack = async (at: number, why: string) => {
    await main.locator('tbody .td-what').nth(at).click()
    await main.locator('.nonmodal-drawer').getByRole('button', { name: '退回' }).click()
    await dialog.getByRole('textbox').fill(why)
  }
  await sendBack(0, '少一张改后的截图')
  await leaveWhileSaving('/api/plan/todo/*/reject')
  await sendBack(1, '数量对不上')
  // The first save fails now, while the second form is open. Submitting the second one must
  // neither lose the first nor mix up their texts.
  await client.service.clearFaults()
  await dialog.getByRole('button', { name: '确认' }).click()
  await dialog.waitFor({ state: 'detached' })
  await click(main, '继续填写')
  await dialog.getByText('办理没成功').waitFor()
  // Polls because one form may still be closing while the other opens. Exactly one may remain, and
  // its text shows that it is the first.
  await expect.poll(() => dialog.count()).toBe(1)
  expect(await dialog.getByRole('textbox').inputValue()).toBe('少一张改后的截图')

  await client.openScreen('team/owners')
  const owners = async (shop: string) => {
    await rows(main, shop).getByRole('button', { name: '设负责人' }).click()
    await dialog.getByText('秦砚秋').click()
  }
  await owners('素岩礼品定制店')
  await leaveWhileSaving('/api/admin/shop-owners')
  await owners('素岩厨具批发店')
  await client.service.clearFaults()
  // Unlike above, the second form is discarded instead of submitted, so the client asks for
  // confirmation first. `exact` is needed because the question's title also contains 放弃.
  await dialog.getByRole('button', { name: '取消' }).click()
  await main
    .getByRole('dialog', { name: '放弃填写的内容？' })
    .getByText('放弃', { exact: true })
    .click()
  await expect.poll(() => dialog.count()).toBe(0)
  await click(main, '继续填写')
  await dialog.getByText('保存没成功').waitFor()
  await expect.poll(() => dialog.count()).toBe(1)
  await dialog.getByText('设负责人 · 素岩礼品定制店').waitFor()
  expect(await dialog.getByRole('checkbox', { name: '秦砚秋' }).isChecked()).toBe(true)
})
