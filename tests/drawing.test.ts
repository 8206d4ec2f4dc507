/*
 * Follows the drawing application from its install dialog through download and start to a browser
 * tab with the user logged in, and checks what happens when a step is slow, fails or is overtaken
 * by another action. `slowRegistry` and held responses stop the client at a chosen moment, so that
 * the test can act in between and then let it continue. Two further tests cover the external
 * selection site and the order in which drawing records load.
 */
import { readdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { test, until } from './harness'
import type { Client } from './harness'
import { mouseOn } from './mouse'

const dialogOf = (main: Page) => main.getByRole('dialog')
/**
 * `exact` keeps a short name such as 运行 from matching buttons that merely contain it.
 */
const click = (main: Page, name: string) => main.getByRole('button', { name, exact: true }).click()

/** Opens the drawing application from the side menu and starts its download. */
async function download(main: Page) {
  // A double click must still lead to a single dialog: `waitFor` fails if its locator matches two
  // elements.
  await main.getByRole('navigation', { name: '栏目' }).getByText('智能绘图').dblclick()
  await dialogOf(main).getByText('请先安装 Pixora 澜图工坊客户端').waitFor()
  await click(main, '下载安装 Pixora 澜图工坊客户端')
}

/**
 * Finds the first open tab with this address, so a test has to close the tab before it can check
 * another start.
 */
async function loggedInAs(client: Client, person: string) {
  const tab = await client.tab('/pixora/desk/')
  await tab.getByText(`已登录：${person}`).waitFor()
  return tab
}

test('the drawing application is installed on first use, and then opens with the user logged in', async ({
  client,
}) => {
  const main = await client.login('程小溪')
  await download(main)
  await main.getByText(/已下载 \d+\.\d \/ 24\.0 兆/).waitFor()
  await click(main, '运行')
  const tab = await loggedInAs(client, '程小溪')

  // The installed application opens from the menu and the tray without a dialog.
  await tab.close()
  await main.getByRole('navigation', { name: '栏目' }).getByText('智能绘图').click()
  await (await loggedInAs(client, '程小溪')).close()
  await client.tray().choose('打开 Pixora 澜图工坊客户端')
  await loggedInAs(client, '程小溪')
  expect(await dialogOf(main).count()).toBe(0)
})

/** Makes registry queries wait until the returned function is called. */
async function slowRegistry({ dataFolder }: Client) {
  const files = await readdir(dataFolder, { recursive: true })
  // Without a match the path is the data folder itself, and writing to it fails instead of leaving
  // the registry fast.
  const tool = join(dataFolder, files.find((path) => path.endsWith('reg.exe')) ?? '')
  // The shell replaces `$0` with the path of the script, so the script looks for a file next to
  // itself every 0.1 seconds.
  const wait = 'until [ -e "$0.goes-on" ]; do sleep 0.1; done'
  // After the wait, the script prints the file in its own folder that its second argument names.
  // Overwriting an existing file keeps its mode, so it stays executable.
  await writeFile(tool, `#!/bin/sh\n${wait}\ncat "$(dirname "$0")/$2"\n`)
  // The file is never removed, so later queries don't wait any more.
  return () => writeFile(`${tool}.goes-on`, '')
}

test("downloading the drawing application during a slow start from the tray doesn't block later starts", async ({
  client,
}) => {
  const main = await client.login('程小溪')
  await main.getByRole('navigation', { name: '栏目' }).getByText('智能绘图').click()
  await dialogOf(main).getByText('请先安装 Pixora 澜图工坊客户端').waitFor()
  // Slowed down only now, as the dialog above has to open first.
  const release = await slowRegistry(client)
  await client.tray().choose('打开 Pixora 澜图工坊客户端')
  await mouseOn(main).click(dialogOf(main).getByRole('button', { name: /^下载安装/ }))
  await release()
  await dialogOf(main).getByText('安装包已就绪').waitFor()
  await click(main, '运行')
  await (await loggedInAs(client, '程小溪')).close()

  // A start that was still marked as running would block this one.
  await main.getByRole('navigation', { name: '栏目' }).getByText('智能绘图').click()
  await loggedInAs(client, '程小溪')
})

test('if the user opens another screen while the drawing application is starting, the install dialog waits for the next start', async ({
  client,
}) => {
  const main = await client.login('程小溪')
  const start = main.getByRole('navigation', { name: '栏目' }).getByText('智能绘图')
  const release = await slowRegistry(client)
  await start.click()
  await client.openScreen('assistant/thread')
  const box = main.getByRole('textbox', { name: '问题' })
  await box.click()
  await main.keyboard.type('last week ')
  await release()
  await main.getByText('请先安装 Pixora 澜图工坊客户端，再点一次').waitFor()
  // Typed without another click on the box, so the text is complete only if the message hasn't
  // taken the focus.
  await main.keyboard.type('or the one before')
  expect(await box.inputValue()).toBe('last week or the one before')
  expect(await dialogOf(main).count()).toBe(0)

  await start.click()
  await dialogOf(main).getByText('请先安装 Pixora 澜图工坊客户端').waitFor()
  await expect.poll(() => main.evaluate(() => location.hash)).toContain('draw')
  const cancel = dialogOf(main).getByRole('button', { name: '取消' })
  // Matches the cancel button only while it has the focus, so this also checks where the dialog
  // puts the focus.
  await cancel.and(main.locator(':focus')).press('Enter')
  await dialogOf(main).waitFor({ state: 'detached' })
})

test('a download of the drawing application from a forbidden address or with a wrong checksum is refused, a retry succeeds, and logging out cancels the login to the application', async ({
  client,
}) => {
  const { port, fault, clearFaults, heldCount } = client.service
  const info = `http://127.0.0.1:${String(port)}/api/passport/client-info`
  const described = (await (await fetch(info)).json()) as object
  const main = await client.login('程小溪')
  const PACKAGE = '/api/batch/client'

  await fault({ path: PACKAGE, redirect: 'http://files.example/p.exe' })
  await download(main)
  await dialogOf(main).getByText('下载地址不在允许范围内，已停止下载').waitFor()

  await clearFaults()
  // Keeps the rest of the real description, so that the download itself works and just the
  // checksum differs.
  const body = { ...described, sha256: '0'.repeat(64) }
  await fault({ path: '/api/passport/client-info', status: 200, body })
  await click(main, '重试')
  await dialogOf(main).getByText('安装包校验未通过，已删除，请重试或联系管理员').waitFor()

  // The download succeeds despite a broken connection and a redirect within the site.
  await clearFaults()
  // Both faults are used up after one request, and a single click on 重试 has to get past them.
  await fault({ path: PACKAGE, cut: true, times: 1 })
  await fault({ path: PACKAGE, redirect: `${PACKAGE}?part=1`, times: 1 })
  await click(main, '重试')
  await dialogOf(main).getByText('安装包已就绪').waitFor()

  // After a logout, the drawing application gets no login ticket.
  await fault({ path: '/api/pixora/launch-ticket', held: true })
  await click(main, '运行')
  await main.getByRole('status').getByText('正在打开 Pixora 澜图工坊客户端').waitFor()
  // `until` goes on while the count is 0, so the logout happens when the request is already under
  // way.
  await until('the request for a ticket', heldCount)
  await client.logout()
  // Lets the held request finish after the logout. The tab must then show the login page instead
  // of the desk.
  await clearFaults()
  const tab = await client.tab('/pixora/login')
  await tab.getByText('OA 登录状态已变化').waitFor()
})

test('选品中心 opens a screen for administrators and the external site for operators', async ({
  client,
}) => {
  const main = await client.login('周予安')
  const menu = main.getByRole('navigation', { name: '栏目' })
  const column = menu.getByRole('button', { name: '选品中心' })
  expect(await column.innerText()).not.toContain('跳转')
  await column.click()
  await main.getByText('还没有选品意向').or(main.getByText('条意向')).waitFor()
  expect(await main.getByRole('button', { name: '打开选品中心' }).isDisabled()).toBe(true)

  await client.viewAs('运营')
  // Listens on the whole context, as the site may open in another tab. Call it before the click,
  // but after `viewAs` or `openScreen`, whose reloads are navigation requests too.
  const nextNavigation = () =>
    main.context().waitForEvent('request', (request) => request.isNavigationRequest())
  const fromMenu = nextNavigation()
  await column.click()
  expect((await fromMenu).url()).toBe('https://ai.lanhe.example/api/sso/start')
  await client.openScreen('apps/selection')
  const fromScreen = nextNavigation()
  await click(main, '打开选品中心')
  expect((await fromScreen).url()).toBe('https://ai.lanhe.example/api/sso/start')
  await main.getByRole('cell', { name: '成功' }).waitFor()
})

test('the drawing record clicked last stays open, even if an earlier one loads after it', async ({
  client,
}) => {
  await client.login('程小溪')
  const main = await client.openScreen('apps/drawing')
  const rows = main.getByRole('grid', { name: '出图记录' }).locator('tbody tr')
  await expect.poll(() => rows.count()).toBe(50)
  const second = await rows.nth(1).locator('strong').innerText()
  // Holds one response, that of the first row clicked. The second row loads normally.
  await client.service.fault({ path: '/api/pixora/draw/*', held: true, times: 1 })
  for (const at of [0, 1]) await rows.nth(at).locator('strong').click()
  const title = dialogOf(main).getByRole('heading')
  await expect.poll(() => title.innerText()).toBe(second)
  await client.releaseResponses()
  // Needs no polling: `releaseResponses` returns after the held response has arrived, so a wrong
  // title would show by now.
  expect(await title.innerText()).toBe(second)
})
