/*
 * Runs the preferences screen through its own switches, the tray menu, a restart, a read-only view
 * and the account page. The helpers open a group of settings and toggle switches from the
 * keyboard. Each toggle waits for its confirmation message, so the next step starts from a settled
 * state. Effects are checked outside the screen too: in the service's request log, the tray
 * tooltip and a downloaded file.
 */
import type { Page } from 'playwright-core'
import { expect, vi } from 'vitest'
import { TIMEOUT_MS, test, until } from './harness'
import { clickToClose } from './mouse'

const AUDIO = /^\/api\/voice\/messages\//

const openKind = (main: Page, kind: string) =>
  main.getByRole('button', { name: kind, exact: true }).click()

/**
 * Without `kind`, the group that the screen shows by itself stays open, which the first test
 * relies on for the reminder voice.
 */
async function openPreferences(main: Page, kind?: string) {
  await main.getByRole('navigation', { name: '栏目' }).getByText('偏好设置').click()
  if (kind) await openKind(main, kind)
}

const switchOf = (main: Page, name: string) => main.getByRole('switch', { name, exact: true })

/** Toggles a switch, and waits for the message about it. */
async function toggle(main: Page, name: string, message: string) {
  await switchOf(main, name).press('Space')
  // The same text can be on the page more than once, and a wait on several matches would throw
  // without `first()`.
  await main.getByText(message).first().waitFor()
}

test('preferences take effect at once and are kept after a restart, until they are reset', async ({
  client,
}) => {
  let main = await client.login('顾明岩')
  await clickToClose((await client.window('popup')).getByRole('button', { name: '我知道了' }))
  // Once this popup is gone, the popup awaited further down must be the one for the new reminder.
  await vi.waitUntil(() => !client.hasWindow('popup'), TIMEOUT_MS)
  await openPreferences(main)
  await main.getByRole('combobox', { name: '提醒音色' }).press('Enter')
  await main.getByRole('option', { name: '灿灿' }).click()
  await main.getByText('音色已保存').waitFor()
  await main.getByRole('button', { name: '试听 5 秒' }).click()
  await toggle(main, 'QQ 提醒', 'QQ 提醒已关闭')
  await toggle(main, '语音提醒', '已关闭语音提醒，新提醒只响提示音')

  // The next reminder pops up, but is not read aloud.
  const audioRequests = async () =>
    (await client.service.requests()).filter(({ path }) => AUDIO.test(path)).length
  // Compared as a difference, because audio may already have been requested earlier in the
  // session.
  const before = await audioRequests()
  await client.service.remind({ title: '关了语音之后', level: 'urgent' })
  await main.evaluate(() => mv.pollNow())
  await (await client.window('popup')).getByText('关了语音之后').waitFor()
  // Read only after the popup shows the reminder; before that, an unchanged count would prove
  // nothing.
  expect(await audioRequests()).toBe(before)

  await openKind(main, '开机自启')
  // The message expected here says that autostart could not be set, so this switch is not among
  // those compared after the restart.
  await toggle(main, '开机自启', '开机自启没设上')
  await toggle(main, '只在工作时间播报', '只在 08:00—19:00 播报')
  await toggle(main, '关窗最小化到托盘', '关窗就退出，提醒收不到')
  // 关窗最小化到托盘 was switched off just before, so closing the window has to end the client. If it
  // still went to the tray, `ended()` would not resolve.
  await client.closeWindow(main)
  await client.ended()

  await client.restart()
  // The old page went away with the ended client, so `main` has to point to the new window.
  // Helpers that take `main` as an argument then work unchanged.
  main = await client.window('main')
  await openPreferences(main)
  await main.getByText('语音关着，只响提示音；QQ 提醒没开；专注模式没开。').waitFor()
  await main.getByText('现在用的是「灿灿」').waitFor()
  await openKind(main, '开机自启')
  const switches = () =>
    Promise.all(
      ['只在工作时间播报', '关窗最小化到托盘'].map((name) => switchOf(main, name).isChecked()),
    )
  // The order is working hours, then minimizing to the tray. Both were toggled, giving [true,
  // false]; the reset below has to give the opposite, [false, true].
  await expect.poll(switches).toEqual([true, false])

  await main.getByRole('button', { name: '恢复默认' }).click()
  await main.getByText('已恢复默认偏好').waitFor()
  await expect.poll(switches).toEqual([false, true])
  await main.getByText('语音开着，音色「湾湾小何」').waitFor()
})

test('focus mode is the same in the preferences and on the tray, wherever it was started', async ({
  client,
}) => {
  const main = await client.login('程小溪')
  await openPreferences(main, '专注模式')
  await client.tray().choose('开启专注模式', '30 分钟')
  await main.getByText(/专注模式中，到 \d\d:\d\d 自动恢复/).waitFor()
  await expect.poll(() => switchOf(main, '专注模式').isChecked()).toBe(true)

  await toggle(main, '专注模式', '已结束专注模式，新提醒会照常弹窗和朗读')
  // The tooltip function itself is passed, so that each poll reads the current text.
  await expect.poll(client.tray().tooltip).not.toContain('专注')
  await toggle(main, '专注模式', '已开启专注模式')
  await until('focus mode in the tooltip', async () =>
    /专注模式中/.test(await client.tray().tooltip()),
  )
})

test('an administrator who views the client as somebody else can change no preferences, but can log out', async ({
  client,
}) => {
  const main = await client.login('周予安')
  await client.viewAs('运营')
  await openPreferences(main)
  await main.getByText('现在用的是').waitFor()

  const usable = async (kind: string) => {
    await openKind(main, kind)
    // Only enabled controls are collected. An input has no text content, so an enabled one would
    // add an empty string to the list and fail the comparison.
    const controls = main.locator('.td-panel :is(input, button):enabled')
    return controls.evaluateAll((all) => all.map((each) => each.textContent?.trim()))
  }
  const seen = []
  // One group after the other, since opening a group changes the panel that the next lookup reads.
  for (const kind of ['通知与语音', '专注模式', '开机自启', '版本']) seen.push(await usable(kind))
  expect(seen).toEqual([['去设置'], [], [], ['退出登录']])
  await main.getByRole('group', { name: '只读视角不能检查更新' }).waitFor()
  await main.getByRole('button', { name: '退出登录' }).click()
  await main.getByRole('heading', { name: '登录工作台' }).waitFor()
})

test('the account page lists and exports the devices that are logged in, and links to the password page', async ({
  client,
}) => {
  const main = await client.login('顾明岩')
  await openPreferences(main)
  await main.getByRole('tab', { name: '我的账号' }).click()
  await main.getByRole('table', { name: '登录设备' }).getByText('当前设备').waitFor()
  await main.getByRole('button', { name: '导出' }).click()
  const sheet = await client.download(/登录设备_\d{4}-\d\d-\d\d\.csv/)
  // A quoted CSV field doubles the quotes inside it: the device name 仓库 "2 号" 电脑 is written with
  // "" around 2 号.
  expect(sheet).toContain('"仓库 ""2 号"" 电脑"')

  // Registered before the click, or a quick request could be missed. Listening on the context also
  // covers pages other than `main`.
  const navigation = main
    .context()
    .waitForEvent('request', (request) => request.isNavigationRequest())
  await main.getByRole('button', { name: '修改密码' }).click()
  expect((await navigation).url()).toBe('https://id.lanhe.example/account')
})
