import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { sampleWorkbook } from '../dev/service/areas/orders/sample_workbook'
import type { SampleOrders } from '../dev/service/areas/orders/sample_workbook'
import { addDays, shanghaiDate } from '../src/core/tools/days'
import { test } from './harness'
import type { Client } from './harness'

const SELLER = '橙溪 1688 旗舰店'
const before = (days: number) => addDays(shanghaiDate(), -days)

type Content = SampleOrders | Uint8Array | string

/** Files on the disk, as a person has them. */
async function filesIn(client: Client, files: Readonly<Record<string, Content>>) {
  const folder = join(client.dataFolder, 'exports')
  await mkdir(folder, { recursive: true })
  const isPlain = (content: Content) => typeof content === 'string' || content instanceof Uint8Array
  const written = Object.entries(files).map(async ([name, content]) => {
    const path = join(folder, name)
    await writeFile(
      path,
      isPlain(content) ? (content as string) : sampleWorkbook(content as SampleOrders),
    )
    return path
  })
  return Promise.all(written)
}

/** Drops files on the window, as from another program. */
async function drop(page: Page, files: readonly string[]) {
  const devtools = await page.context().newCDPSession(page)
  const data = { items: [], files: [...files], dragOperationsMask: 1 }
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const)
    await devtools.send('Input.dispatchDragEvent', { type, x: 700, y: 400, data })
  await devtools.detach()
}

/** As a person goes there, by the menu. */
const go = (page: Page, column: string) =>
  page.getByRole('navigation').getByRole('button', { name: column, exact: true }).click()

const uploads = (page: Page) => page.getByRole('region', { name: '上传', exact: true })
const fileRow = (page: Page, name: string) =>
  uploads(page).getByRole('listitem').filter({ hasText: name })

test('twelve workbooks arrive while one works elsewhere; the one that is returned is sent again', async ({
  client,
}) => {
  await client.service.refill(40, { order_wait: 0 })
  const main = await client.login('程小溪')
  await go(main, '订单上传')
  const segments = main.getByRole('table', { name: '全部段' }).getByRole('row')
  await segments.filter({ hasText: '未上传' }).first().waitFor()

  const days = [9, 8, 7, 4, 3, 2, 1, 40, 39, 38, 37]
  const orders = days.map((day): [string, Content] => [
    `${before(day)}.xlsx`,
    { seller: SELLER, days: [before(day)] },
  ])
  const wrong = { seller: SELLER, days: [before(3)], heads: ['编号', '卖家', '买家', '时间'] }
  await drop(main, await filesIn(client, { ...Object.fromEntries(orders), '改过表头.xlsx': wrong }))
  await go(main, '工作计划')
  await main.getByText('12 个文件已上传，等数据中心处理').waitFor()

  await go(main, '订单上传')
  await segments.filter({ hasText: SELLER }).filter({ hasText: '已入库' }).nth(4).waitFor()
  await main.getByRole('tab', { name: '失败记录' }).click()
  const returned = main.getByRole('table', { name: '失败记录' }).getByRole('row')
  await returned.filter({ hasText: '改过表头.xlsx' }).getByText('没有读到订单').waitFor()

  const [again] = await filesIn(client, { '改过表头.xlsx': { seller: SELLER, days: [before(5)] } })
  await drop(main, [again ?? ''])
  await fileRow(main, '改过表头.xlsx').getByText('已上传').waitFor()
  await expect.poll(() => returned.filter({ hasText: '改过表头.xlsx' }).count()).toBe(0)
})
