/*
 * Tests the frame around the screens: the side menu, the tabs, the top bar, the account menu and
 * the focus. `sideMenu` and `columns` read the menu, so that the menus of different roles can be
 * compared as plain strings, while `tabTo` and `chooseByKeyboard` operate the client without a
 * mouse. Two tests hold responses back in the service and release them later, to decide which of
 * two events the client sees first.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { test, until } from './harness'

const sideMenu = (main: Page) => main.getByRole('navigation', { name: '栏目' })
/**
 * `allTextContents` doesn't wait, so the result is an empty string while the menu has no entries.
 * Callers therefore wait for the menu first or poll.
 */
const columns = async (main: Page) =>
  (await sideMenu(main).getByRole('button').locator('.name').allTextContents()).join(' ')

/**
 * The entries that the first four people in the next test share. The fifth has a shorter menu,
 * which is written out there.
 */
const COMMON = '工作首页 每日日报 待办清单 消息中心 智能助手 工作计划 订单上传 选品中心 智能绘图'

test("the side menu, the tabs and the filters in the top bar match the user's role", async ({
  client,
}) => {
  // Collected for everybody and compared at the end, so that a failure shows the differences of
  // all roles together. The expected entries follow the order of the names in the loop.
  const seen: unknown[] = []
  for (const person of ['沈书岚', '顾明岩', '程小溪', '莫晚棠', '周予安'] as const) {
    const main = await client.login(person)
    await sideMenu(main).getByRole('button', { name: '待办清单' }).click()
    await main.getByRole('heading', { name: '我的清单', level: 1 }).waitFor()
    seen.push([
      await columns(main),
      (await main.getByRole('tab').allTextContents()).map((text) => text.trim()).join(' '),
      await main
        .getByRole('banner')
        .getByRole('combobox')
        .evaluateAll((all) => all.map((each) => each.ariaLabel)),
    ])
    await client.logout()
  }
  expect(seen).toEqual([
    [
      `${COMMON} 系统管理 偏好设置`,
      '我的待办 派出任务 任务详情 数据核验 缺数补录',
      ['公司', '店铺'],
    ],
    [`${COMMON} 系统管理 偏好设置`, '我的待办 派出任务 任务详情 数据核验 缺数补录', ['店铺']],
    [`${COMMON} 偏好设置`, '我的待办 任务详情 缺数补录', ['店铺']],
    [`${COMMON} 偏好设置`, '我的待办 任务详情 缺数补录', ['店铺']],
    [
      '工作首页 每日日报 待办清单 消息中心 工作计划 选品中心 系统管理 偏好设置',
      '我的待办 任务详情',
      [],
    ],
  ])
})

test('if the home page loads late, the screen or drawer that the user has opened stays open', async ({
  client,
}) => {
  const dashboard = { path: '/api/home/v4/dashboard', held: true }
  // Set before the login, so that the drawer can be opened while the home page still waits for its
  // data.
  await client.service.fault(dashboard)
  const main = await client.login('程小溪')
  await main.getByRole('button', { name: '待办提醒' }).click()
  const today = main.getByRole('dialog', { name: '今天要处理的事' })
  await today.waitFor()
  await client.releaseResponses()
  await main.getByRole('heading', { level: 1 }).waitFor()
  // The heading shows that the late data has arrived. The click then succeeds only if the drawer
  // has stayed open.
  await today.getByRole('button', { name: '关闭' }).first().click()
  await today.waitFor({ state: 'hidden' })

  await client.logout()
  await client.service.fault(dashboard)
  await client.login('程小溪')
  await sideMenu(main).getByRole('button', { name: '工作计划' }).click()
  await client.releaseResponses()
  await main.getByRole('heading', { name: '日程与提醒', level: 1 }).waitFor()
})

test('an account without a role gets an explanation and can log out', async ({ client }) => {
  const main = await client.window('main')
  await main.getByRole('button', { name: '登录', exact: true }).click()
  await (await client.tab('/sso/login')).getByRole('button', { name: '范一帆' }).click()
  await main.getByRole('heading', { name: '账号还没有分配角色' }).waitFor()
  await main.getByRole('button', { name: '退出并重新登录' }).click()
  await main.getByText('已退出登录，请重新登录').waitFor()
  await main.getByRole('heading', { name: '登录工作台' }).waitFor()
})

/** Presses Tab until the control with this name is focused. */
async function tabTo(main: Page, name: string) {
  // The limit turns a control that can't be reached into a failure instead of an endless loop.
  for (let step = 0; step < 60; step += 1) {
    await main.keyboard.press('Tab')
    const label = await main.evaluate(() => {
      const focused = document.querySelector(':focus')
      return focused?.ariaLabel ?? focused?.textContent ?? ''
    })
    // A prefix is enough, so a control whose label continues after the name, for instance with a
    // count, matches too.
    if (label.trim().startsWith(name)) return
  }
  expect.fail(`the Tab key never reaches ${name}`)
}

async function chooseByKeyboard(main: Page, ...names: string[]) {
  for (const name of names) {
    await tabTo(main, name)
    await main.keyboard.press('Enter')
  }
}

test('logging in, changing screens and viewing the client as somebody else work with the keyboard alone', async ({
  client,
}) => {
  const main = await client.window('main')
  await main.getByRole('button', { name: '登录', exact: true }).waitFor()
  // There is no Tab before this, so the login button must have the focus by itself.
  await main.keyboard.press('Enter')
  await (await client.tab('/sso/login')).getByRole('button', { name: '周予安' }).press('Enter')

  await sideMenu(main).getByRole('button', { name: '系统管理' }).waitFor()
  await chooseByKeyboard(main, '系统管理')
  await main.getByRole('heading', { name: '人员查看', level: 1 }).waitFor()
  await tabTo(main, '人员查看')
  // Within the tabs the arrow keys move the selection, so this opens the neighbour of 人员查看.
  await main.keyboard.press('ArrowRight')
  await main.getByRole('heading', { name: '授权映射', level: 1 }).waitFor()

  await chooseByKeyboard(main, '账号菜单', '切换视角')
  const dialog = main.getByRole('dialog', { name: '切换视角（只读）' })
  await dialog.getByText('橙溪').waitFor()
  // Changing the view reloads the page. The wait is set up before the choice because the event
  // could otherwise pass unnoticed, and it is awaited before the next Tab, which would be lost in
  // the old page.
  const reloaded = main.waitForEvent('load')
  await chooseByKeyboard(main, '运营')
  await reloaded
  await main.getByText('当前以 ').waitFor()
  await chooseByKeyboard(main, '退出只读')
  await main.getByText('当前以 ').waitFor({ state: 'detached' })
})

test("an administrator who views the client as a boss gets that boss's menu, but disabled save buttons", async ({
  client,
}) => {
  const main = await client.login('周予安')
  // Kept from before the change of view, to check at the end that the administrator gets exactly
  // this menu back.
  const own = await until('the menu', () => columns(main))
  await client.viewAs('老板', '素岩')

  await main.getByText('当前以 素岩 · 老板 查看 · 只读 · 全程留日志').waitFor()
  await expect.poll(() => columns(main)).toBe(`${COMMON} 系统管理 偏好设置`)
  // This button belongs to no screen and is added after the page was rendered. It becomes disabled
  // only if the client also applies the rule to save buttons that appear later.
  await main.evaluate(() => {
    document.body.appendChild(document.createElement('button')).textContent = '保存'
  })
  await main.getByRole('button', { name: '保存', disabled: true }).waitFor()

  await main.getByRole('button', { name: '退出只读' }).click()
  await main.getByText('当前以 ').waitFor({ state: 'detached' })
  await expect.poll(() => columns(main)).toBe(own)
  expect(await main.getByRole('banner').getByText('素岩').count()).toBe(0)
})

test("a late response for the previous user doesn't change the next user's task count in the side menu", async ({
  client,
}) => {
  const { fault, heldCount } = client.service
  const badge = { path: '/api/plan/duban/summary', times: 1 }
  // Keeps back the first user's count of 99 until the second user has logged in. As `times: 1`
  // uses this fault up, the request of the second user gets the 3 from the next one.
  await fault({ ...badge, body: { mine: 99 }, held: true })
  const main = await client.login('顾明岩')
  await until('the request for the badge', heldCount)
  await client.logout()
  // Records the count whenever nodes are added or removed, since a single look at the end would
  // miss a wrong number that shows only briefly. The list is kept on `window`, so it would be lost
  // if the page were reloaded before the last step reads it.
  await main.evaluate(() => {
    const seen: unknown[] = Object.assign(window, { seen: [] }).seen
    const record = () => seen.push(document.querySelector('nav .count')?.textContent)
    new MutationObserver(record).observe(document.body, { subtree: true, childList: true })
  })

  await fault({ ...badge, body: { mine: 3 } })
  await client.login('程小溪')
  await sideMenu(main).getByText('3', { exact: true }).waitFor()
  await client.releaseResponses()
  const seen = await main.evaluate(() => (window as unknown as { seen: unknown[] }).seen)
  // Without this check, the next one would also pass if nothing had been recorded.
  expect(seen).toContain('3')
  expect(seen).not.toContain('99')
})

test('a dialog that has replaced a drawer returns the focus to the table when it closes', async ({
  client,
}) => {
  const main = await client.login('程小溪')
  await client.openScreen('plans/schedule')
  await main.getByRole('grid').getByRole('row').nth(1).click()
  // The click on the row opens the drawer, and this button replaces it with the dialog. The button
  // is gone when the dialog closes, so the focus can't return to it and has to go to the table.
  await main.getByRole('button', { name: '调整时间' }).click()
  await main.getByRole('dialog', { name: '调整时间' }).waitFor()
  await main.keyboard.press('Escape')
  await main.locator('table:focus').waitFor()
})
