/*
 * Follows weekly figures from a boss's typing to head office's overview, then checks the screen
 * that lists missing data. Faults set on the service make single requests fail, and the tests
 * check that typed figures or the other lists remain. Both tests log out and in again as another
 * person and go on using the same page object.
 */
import { expect } from 'vitest'
import { test } from './harness'

const SUBMIT = '/api/plan/data-verification/*/submit'

test("a boss's weekly figures survive a change of screen and failed requests, and head office sees which companies' figures don't match", async ({
  client,
}) => {
  const main = await client.login('顾明岩')
  await main.getByRole('button', { name: '消息中心' }).click()
  await main.getByText('本周数据核验单到了').first().click()
  await main
    .getByRole('button', { name: /去处理|查看|打开/ })
    .first()
    .click()
  await main.getByRole('tab', { name: '数据核验' }).click()

  const field = (at: number) => main.getByRole('table').getByRole('textbox').nth(at)
  const values = () =>
    main
      .getByRole('table')
      .getByRole('textbox')
      .evaluateAll((all) => all.map((each) => (each as HTMLInputElement).value))
  await field(0).click()
  // Enter moves on to the next field, so the three figures fill fields 0 to 2. The fields drop
  // commas and the currency sign but keep the last zero: `￥98,765.40` becomes `98765.40`.
  for (const figure of ['1,204', '￥98,765.40', '3210.5']) {
    await main.keyboard.type(figure)
    await main.keyboard.press('Enter')
  }
  const typed = ['1204', '98765.40', '3210.5', '', '', '', '']
  expect(await values()).toEqual(typed)

  await client.service.remind({ title: '有一笔退款今天到期', person: 'boss' })
  await client.openScreen('messages/received')
  await client.openScreen('report/verification')
  await expect.poll(values).toEqual(typed)
  // Moves to last week first, so that returning to this week loads its data again and meets the
  // fault.
  await main.getByRole('button', { name: /^上周/ }).click()
  await main.getByText(/提交$/).first().waitFor()
  await client.service.fault({ path: '/api/plan/data-verification/*', status: 500 })
  await main.getByRole('button', { name: /^本周/ }).click()
  await main.getByText('数据服务暂时不可用').waitFor()
  await client.service.clearFaults()
  await main.getByRole('button', { name: '重试' }).click()
  await expect.poll(values).toEqual(typed)

  // Fills the four fields left empty: index 0 plus 3 puts -5 in field 3, and 31000 ends up in
  // field 6.
  for (const [at, figure] of ['-5', '7', '600', '31000'].entries()) await field(at + 3).fill(figure)
  // Lets the first submission through and refuses the second with a 422.
  await client.service.fault({
    path: SUBMIT,
    after: 1,
    times: 1,
    status: 422,
    body: { detail: '推广花费比上周少了九成' },
  })
  await main.getByRole('button', { name: '提交核验' }).click()
  await main.getByText('提交了 1 道').waitFor()
  await main.getByText('推广花费比上周少了九成').waitFor()
  // The accepted submission took its two fields, 1204 and 98765.40, out of the table. The refused
  // 3210.5 has therefore moved up to field 0, which must have the focus.
  await expect
    .poll(() => field(0).evaluate((refused) => refused === document.activeElement))
    .toBe(true)
  // Neither a poll nor a refresh may remove the refusal's message or the five figures not yet
  // accepted.
  await main.evaluate(() => mv.pollNow())
  await main.getByRole('button', { name: '刷新' }).click()
  await main.getByText('推广花费比上周少了九成').waitFor()
  await expect.poll(values).toEqual(['3210.5', '-5', '7', '600', '31000'])

  await client.logout()
  await client.login('沈书岚')
  await client.openScreen('report/verification')
  const company = (name: string) => main.getByRole('row').filter({ hasText: name })
  await company('素岩').getByText('4 项待填写').waitFor()
  // The match is exact, so a longer text that merely contains the expected result doesn't count.
  for (const [name, result] of [
    ['岚禾', '全对上'],
    ['橙溪', '2 项对不上'],
    ['墨棠', '1 项待补系统数'],
    ['远帆', '缺数'],
  ] as const)
    await company(name).getByText(result, { exact: true }).waitFor()
  // This company's details hold the figure typed as 1,204 above, shown with its comma again.
  await company('素岩').click()
  await main.getByRole('dialog').getByText('1,204').waitFor()
})

test('the missing data screen lists the gaps, and still shows the other lists if one of them fails to load', async ({
  client,
}) => {
  const main = await client.login('程小溪')
  await client.openScreen('report/gaps')
  // Anchored at the start only, so the button's name may go on after the block's title.
  const block = (name: string) => main.getByRole('button', { name: new RegExp(`^${name}`) })
  const row = (text: string) => main.getByRole('row').filter({ hasText: text })
  await row('橙溪').getByText('数据提报 · 订单上传').waitFor()
  await block('停更明细').click()
  await row('橙溪童品专营店').first().waitFor()
  await block('补录任务').click()
  await row('缺数：橙溪的订单').click()
  await main.getByRole('tab', { name: '任务详情', selected: true }).waitFor()

  await client.logout()
  await client.login('沈书岚')
  // The fault stays until it is cleared, so the retry can succeed only after `clearFaults`.
  await client.service.fault({ path: '/api/home/v4/dashboard', status: 500 })
  await client.openScreen('report/gaps')
  await main.getByText('暂时不能判断有没有缺口').waitFor()
  await block('补录任务').click()
  await row('缺数：墨棠的订单').waitFor()
  await client.service.clearFaults()
  await main.getByRole('button', { name: '重试' }).click()
  await block('缺口清单').click()
  await row('墨棠').waitFor()
  // `count` doesn't wait, so this has to follow the wait for a row of the loaded list.
  expect(await row('远帆').count()).toBe(0)
})
