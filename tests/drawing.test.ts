import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { test } from './harness'
import type { Client } from './harness'

const dialogOf = (main: Page) => main.getByRole('dialog')
const click = (main: Page, name: string) => main.getByRole('button', { name, exact: true }).click()

/** From the side menu to the package that waits to be run. */
async function download(main: Page) {
  await main.getByRole('navigation', { name: '栏目' }).getByText('智能绘图').click()
  await dialogOf(main).getByText('请先安装 Pixora 澜图工坊客户端').waitFor()
  await click(main, '下载安装 Pixora 澜图工坊客户端')
}

async function loggedInAs(client: Client, person: string) {
  const tab = await client.tab('/pixora/desk/')
  await tab.getByText(`已登录：${person}`).waitFor()
  return tab
}

test('whoever needs a picture installs the drawing application once, and is logged in there', async ({
  client,
}) => {
  const main = await client.login('程小溪')
  await download(main)
  await main.getByText(/已下载 \d+\.\d \/ 24\.0 兆/).waitFor()
  await click(main, '运行')
  const tab = await loggedInAs(client, '程小溪')

  // From now on one click does, wherever it is made.
  await tab.close()
  await main.getByRole('navigation', { name: '栏目' }).getByText('智能绘图').click()
  await (await loggedInAs(client, '程小溪')).close()
  await client.tray().choose('打开 Pixora 澜图工坊客户端')
  await loggedInAs(client, '程小溪')
  expect(await dialogOf(main).count()).toBe(0)
})
