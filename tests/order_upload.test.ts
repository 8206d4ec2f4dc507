/*
 * Tests uploading order files from disk to the service. Most tests write workbooks into the
 * client's data folder, drop them on the window and follow their rows in the upload list. Faults
 * on the upload path fail requests or hold them open, which gives a test time to edit a file,
 * switch screens, log out or quit in the middle of an upload. clearFaults lets held uploads
 * continue.
 */
import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { deflateRawSync } from 'node:zlib'
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { sampleWorkbook } from '../dev/service/areas/orders/sample_workbook'
import type { SampleOrders } from '../dev/service/areas/orders/sample_workbook'
import { addDays, shanghaiDate } from '../src/core/tools/days'
import { zipOf } from '../src/core/tools/zip'
import { test, until } from './harness'
import type { Client } from './harness'
import { mouseOn } from './mouse'

const SELLER = '橙溪 1688 旗舰店'
/**
 * Counts back from today's date in Shanghai, whatever the time zone of the computer: daysAgo(1) is
 * yesterday there.
 */
const daysAgo = (days: number) => addDays(shanghaiDate(0, Date.now()), -days)

/**
 * Strings and bytes are written as they are, which allows broken files. Sample orders are turned
 * into a workbook first.
 */
type Content = SampleOrders | Uint8Array | string

/** Writes files to the disk and returns their paths. */
async function writeFiles(client: Client, files: Readonly<Record<string, Content>>) {
  const folder = join(client.dataFolder, 'exports')
  // With recursive, an existing folder is no error, so a test can write files several times. A
  // file of the same name is overwritten.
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
  // Returns the paths in the order of the entries, whichever file is finished first. Callers rely
  // on this when they pick paths by position.
  return Promise.all(written)
}

/** A zip bomb: a small workbook that unpacks to 400 MB. */
function workbookBomb() {
  // Repeating the same six bytes compresses extremely well, so the file stays small. Level 1 keeps
  // the packing fast.
  const packed = deflateRawSync(Buffer.alloc(400_000_000, '<row/>'), { level: 1 })
  return zipOf([{ name: 'xl/worksheets/sheet1.xml', text: '', packed }], new Date())
}

/** Drops files on the window, as if they were dragged from another program. */
async function drop(page: Page, files: readonly string[]) {
  // Sends the drag through the DevTools protocol, which accepts paths of real files. The events
  // follow the order of a real drag: enter, over, drop.
  const devtools = await page.context().newCDPSession(page)
  const data = { items: [], files: [...files], dragOperationsMask: 1 }
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const)
    await devtools.send('Input.dispatchDragEvent', { type, x: 700, y: 400, data })
  await devtools.detach()
}

/** Opens a column of the side menu. */
const openColumn = (page: Page, column: string) =>
  page
    .getByRole('navigation')
    .getByRole('button', { name: new RegExp(`^${column}`) })
    .click()

async function openUploads(page: Page) {
  // Until the upload right has loaded, this entry leads to the order site and its name ends in 跳转.
  await openColumn(page, '订单上传$')
  await page.getByRole('table', { name: '全部段' }).getByText('未上传').first().waitFor()
}

const UPLOAD = '/api/orderupload/upload'
/**
 * Needs the exact name, as a partial match would include any other region whose name contains 上传.
 */
const uploads = (page: Page) => page.getByRole('region', { name: '上传', exact: true })
const fileRow = (page: Page, name: string) =>
  uploads(page).getByRole('listitem').filter({ hasText: name })

test('twelve order files upload while another screen is open, and a rejected one can be corrected and uploaded again', async ({
  client,
}) => {
  await client.service.reset(40, { order_wait: 0 })
  const main = await client.login('程小溪')
  await openUploads(main)
  const segments = main.getByRole('table', { name: '全部段' }).getByRole('row')

  // These eleven files and the one with wrong headings make twelve. Day 5 is left out because the
  // corrected file uses it later.
  const days = [9, 8, 7, 4, 3, 2, 1, 40, 39, 38, 37]
  const orders = days.map((day): [string, Content] => [
    `${daysAgo(day)}.xlsx`,
    { seller: SELLER, days: [daysAgo(day)] },
  ])
  const wrong = { seller: SELLER, days: [daysAgo(3)], heads: ['编号', '卖家', '买家', '时间'] }
  await drop(
    main,
    await writeFiles(client, { ...Object.fromEntries(orders), '改过表头.xlsx': wrong }),
  )
  await openColumn(main, '工作计划')
  // The file with wrong headings is counted as uploaded too. It is rejected only when its contents
  // are processed.
  await main.getByText('12 个文件已上传，等数据中心处理').waitFor()

  await openColumn(main, '订单上传')
  await segments.filter({ hasText: SELLER }).filter({ hasText: '已入库' }).nth(4).waitFor()
  await main.getByRole('tab', { name: '失败记录' }).click()
  const returned = main.getByRole('table', { name: '失败记录' }).getByRole('row')
  await returned.filter({ hasText: '改过表头.xlsx' }).getByText('没有读到订单').waitFor()

  const [again] = await writeFiles(client, {
    '改过表头.xlsx': { seller: SELLER, days: [daysAgo(5)] },
  })
  await drop(main, [again ?? ''])
  await fileRow(main, '改过表头.xlsx').getByText('已上传').waitFor()
  // A successful upload under the same name removes the earlier failure from the list.
  await expect.poll(() => returned.filter({ hasText: '改过表头.xlsx' }).count()).toBe(0)
})

test('each of many valid, repeated and broken order files gets the right result, and the user can type during the upload', async ({
  client,
}) => {
  const main = await client.login('程小溪')
  await openUploads(main)
  // Covers days 41 to 80, one file for each day.
  const validFiles = Array.from({ length: 40 }, (_, at): [string, Content] => [
    `店铺 ${daysAgo(at + 41)}.xlsx`,
    { seller: SELLER, days: [daysAgo(at + 41)] },
  ])
  // 一样.xlsx has the same seller and day as the first valid file, so it repeats those orders under
  // another name. The order of the keys matters, as the first two paths are picked out below.
  const otherFiles = {
    '传过.xlsx': { seller: SELLER, days: [daysAgo(1)] },
    '改动.xlsx': { seller: SELLER, days: [daysAgo(2)] },
    '一样.xlsx': { seller: SELLER, days: [daysAgo(41)] },
    '空的.xlsx': '',
    '另存.csv': '1',
    '~$打开着.xlsx': '1',
    '带密码.xlsx': new Uint8Array(500_000).fill(7),
    '炸弹.xlsx': workbookBomb(),
  }
  const [sent = '', changed = '', ...others] = await writeFiles(client, otherFiles)
  await drop(main, [sent])
  await fileRow(main, '传过.xlsx').getByText('已上传').waitFor()

  // Keeps the first upload of the batch open, so 改动.xlsx, which comes after the 40 valid files, is
  // still waiting when it is overwritten.
  await client.service.fault({ path: UPLOAD, held: true, times: 1 })
  await drop(main, [
    ...(await writeFiles(client, Object.fromEntries(validFiles))),
    sent,
    changed,
    ...others,
  ])
  await uploads(main).getByText('正在上传').waitFor()
  await writeFile(changed, sampleWorkbook({ seller: SELLER, days: [daysAgo(5)] }))
  await openColumn(main, '待办清单')
  const search = main.getByRole('searchbox').or(main.getByPlaceholder(/搜/)).first()
  // Types key by key, so a page that is blocked by reading the files could lose or delay
  // characters.
  await search.pressSequentially('一边上传一边打字 1234567890')
  expect(await search.inputValue()).toBe('一边上传一边打字 1234567890')
  await client.service.clearFaults()

  await main.getByText('42 个已上传，4 个没上传成功').waitFor()
  await openColumn(main, '订单上传')
  // The 4 in the notice above is the sum of 1 failed file and 3 that can't be uploaded.
  await uploads(main).getByText('成功 42、已传过 2、失败 1、不能上传 3').waitFor()
  const row = fileRow(main, '改动.xlsx')
  await row.getByText('文件在上传前被改动了').waitFor()
  // Starts waiting before the click, as the event could otherwise be missed.
  const chooser = main.waitForEvent('filechooser')
  await row.getByRole('button', { name: '重新选择' }).click()
  await (await chooser).setFiles(changed)
  await row.getByText('已上传').waitFor()
  // Choosing the file again must reuse its row, not add a second one.
  expect(await row.count()).toBe(1)
})

test('the last of 40 failed uploads can be scrolled to and retried, while the first rows of the table 全部段 stay visible', async ({
  client,
}) => {
  const main = await client.login('程小溪')
  await main.setViewportSize({ width: 1280, height: 720 })
  await openUploads(main)
  const segments = main.getByRole('table', { name: '全部段' }).getByRole('row')
  // Fails exactly as many requests as there are files, so the retry of the last one succeeds. The
  // page must show its own message instead of the traceback.
  await client.service.fault({
    path: UPLOAD,
    times: 40,
    status: 500,
    body: { detail: 'Traceback (most recent call last):\n  File "/srv/orders.py", line 8' },
  })
  const files = Array.from({ length: 40 }, (_, at) => [`${at}.xlsx`, `${at}`])
  await drop(main, await writeFiles(client, Object.fromEntries(files) as Record<string, string>))
  await main.getByText('40 个没上传成功').waitFor()

  const mouse = mouseOn(main)
  // The wheel scrolls what is under the pointer, so the mouse has to be over the list first.
  await mouse.moveTo(uploads(main).getByRole('listitem').first())
  await main.mouse.wheel(0, 10_000)
  const last = uploads(main).locator('[aria-posinset="40"]')
  await last.getByText('上传失败，请稍后重试').waitFor()
  await mouse.click(last.getByRole('button', { name: '重试' }))
  await last.getByText('已上传').waitFor()
  const sixth = await segments.nth(6).boundingBox()
  // The bottom edge of the row must be above the window's height of 720. A row without a box
  // counts as 720 + 0 and fails the check.
  expect((sixth?.y ?? 720) + (sixth?.height ?? 0)).toBeLessThan(720)
})

test('a failed upload can be retried, also after the login has expired, and logging out during an upload asks for confirmation', async ({
  client,
}) => {
  const main = await client.login('程小溪')
  await openUploads(main)
  // Affects one request only, so the first file fails and the other two are uploaded.
  await client.service.fault({ path: UPLOAD, redirect: 'http://127.0.0.1/', times: 1 })
  const days = [1, 2, 3].map((day): [string, Content] => [
    `${daysAgo(day)}.xlsx`,
    { seller: SELLER, days: [daysAgo(day)] },
  ])
  await drop(main, await writeFiles(client, Object.fromEntries(days)))
  await main.getByText('2 个已上传，1 个没上传成功').waitFor()
  const row = fileRow(main, `${daysAgo(1)}.xlsx`)
  await row.getByText('网络连接失败').waitFor()

  await client.service.expireLogins()
  // The retry runs into the expired login. The file must be uploaded after the new login without
  // another click.
  await row.getByRole('button', { name: '重试' }).click()
  await client.login('程小溪')
  await row.getByText('已上传').waitFor()

  await client.service.fault({ path: UPLOAD, held: true })
  await drop(
    main,
    await writeFiles(client, { '最后.xlsx': { seller: SELLER, days: [daysAgo(4)] } }),
  )
  await uploads(main).getByText('正在上传').waitFor()
  await main.getByRole('button', { name: '账号菜单' }).click()
  await main.getByRole('button', { name: '退出登录' }).click()
  await main.getByRole('dialog', { name: '还有 1 个订单文件没传完' }).waitFor()
  await main.getByRole('button', { name: '继续上传' }).click()
  // Releases the held upload. Once it is finished, nothing is left that logging out could
  // interrupt.
  await client.service.clearFaults()
  await fileRow(main, '最后.xlsx').getByText('已上传').waitFor()
  await client.logout()
})

test('quitting during an upload asks for confirmation, and the client exits once the files are uploaded', async ({
  client,
}) => {
  const main = await client.login('程小溪')
  await openUploads(main)
  await client.service.fault({ path: UPLOAD, held: true })
  const days = [1, 2, 3].map((day): [string, Content] => [
    `${daysAgo(day)}.xlsx`,
    { seller: SELLER, days: [daysAgo(day)] },
  ])
  await drop(main, await writeFiles(client, Object.fromEntries(days)))
  await uploads(main).getByText('正在上传').waitFor()
  // Closing the window only hides it here, and the upload goes on. Quitting from the tray must
  // then bring the window back to ask.
  await client.closeWindow(main)
  await until('the window to hide', async () => !(await client.isShown(main)))

  const quit = () => client.tray().choose('退出橙溪·OA')
  const question = main.getByRole('dialog', { name: /^还有 \d 个订单文件没传完$/ })
  await quit()
  await until('the window to show', () => client.isShown(main))
  await question.getByRole('button', { name: '继续上传' }).click()
  await question.waitFor({ state: 'detached' })
  // From now on, closing the window means quitting, so it has to ask the same question.
  await main.evaluate(() => mv.localSet({ closeToTray: false }))
  await client.closeWindow(main)
  await question.waitFor()
  // Quitting again while the question is open must not open a second dialog.
  await quit()
  expect(await question.count()).toBe(1)
  // Nobody answers the question this time. The client has to exit by itself when the held uploads
  // are finished.
  await client.service.clearFaults()
  await client.ended()

  await client.restart()
  const again = await client.window('main')
  await openUploads(again)
  // The upload list starts empty after a restart, while the history still contains the files.
  await uploads(again).getByText('还没有选择文件').waitFor()
  await again.getByRole('tab', { name: '上传历史' }).click()
  await again.getByRole('cell', { name: `${daysAgo(3)}.xlsx` }).waitFor()
})

test("unfinished uploads don't prevent quitting while the page hangs or the login has expired", async ({
  client,
}) => {
  const files = { 'a.xlsx': { seller: SELLER, days: [daysAgo(1)] } }
  const uploadInto = async (main: Page) => {
    await openUploads(main)
    await client.service.fault({ path: UPLOAD, held: true })
    await drop(main, await writeFiles(client, files))
    await uploads(main).getByText('正在上传').waitFor()
  }
  const main = await client.login('程小溪')
  await uploadInto(main)
  // The timer lets evaluate return before the endless loop starts. The call isn't awaited, and its
  // error is ignored, because the page may be gone before it answers.
  main
    .evaluate(() =>
      setTimeout(() => {
        for (;;);
      }),
    )
    .catch(() => null)
  await client.tray().choose('退出橙溪·OA')
  await client.ended()

  await client.restart()
  const again = await client.window('main')
  await uploadInto(again)
  await client.service.expireLogins()
  // The page learns of the expired login from this poll. With the login screen shown, quitting
  // must no longer wait for the held upload.
  await again.evaluate(() => mv.pollNow())
  await again.getByRole('button', { name: '登录', exact: true }).waitFor()
  await client.tray().choose(/^退出/)
  await client.ended()
})

test('订单上传 opens the order site for users without the upload right, and uploads nothing in a read-only view', async ({
  client,
}) => {
  const main = await client.login('莫晚棠')
  // The space is optional in this pattern, so it matches the name with or without one before 跳转.
  await openColumn(main, '订单上传 ?跳转')
  await main.getByText('已在浏览器打开订单上传').waitFor()
  // The menu entry leads to the browser for this user, so the screen is opened by its address in
  // the client.
  await main.evaluate(() => {
    location.hash = '#/oa/report/0'
  })
  await main.getByText('你还没有订单上传权限。').waitFor()
  await client.logout()

  await client.login('周予安')
  await client.viewAs('运营', '橙溪')
  await openUploads(main)
  expect(await main.getByRole('button', { name: '选文件上传' }).isDisabled()).toBe(true)
  // A disabled button doesn't stop files from being dropped, so the drop has to be refused
  // separately and leave the list empty.
  await drop(main, await writeFiles(client, { 'a.xlsx': { seller: SELLER, days: [daysAgo(4)] } }))
  await uploads(main).getByText('当前是切换身份查看，整页只读').waitFor()
  await uploads(main).getByText('还没有选择文件').waitFor()
})
