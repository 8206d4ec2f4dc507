/*
 * Checks how reminders are announced, by voice and by popup. Both tests add a reminder through the
 * service, make the page poll at once, and then wait for a visible effect: audio requests in the
 * service's log, the tray's tooltip or a popup window.
 */
import { expect, vi } from 'vitest'
import { TIMEOUT_MS, test } from './harness'
import { clickToClose } from './mouse'

const AUDIO = /^\/api\/voice\/messages\/\d+\/audio$/

test('new reminders are read aloud by the main window, one after another', async ({ client }) => {
  await client.service.reset(0)
  const main = await client.login('顾明岩')
  const remind = async (level: string) => {
    await client.service.remind({ title: `退款超时 ${level}`, level })
    await main.evaluate(() => mv.pollNow())
  }
  const audioRequests = async () =>
    (await client.service.requests()).filter(({ path }) => AUDIO.test(path)).length

  await remind('normal')
  // The count must be exactly 1: if both recordings were requested together, it would jump past
  // this and the wait would time out.
  await vi.waitUntil(async () => (await audioRequests()) === 1, TIMEOUT_MS)
  // The audio of the second reminder is requested only once that of the first has been played.
  await remind('urgent')
  await vi.waitUntil(async () => (await audioRequests()) === 2, TIMEOUT_MS)
  expect((await main.evaluate(() => mv.popupVoiceGet())).notice).toBeNull()
})

test('focus mode from the tray suppresses popups, and reminders that arrive during it are only counted', async ({
  client,
}) => {
  const main = await client.login('顾明岩')
  const remind = async (title: string) => {
    await client.service.remind({ title })
    await main.evaluate(() => mv.pollNow())
  }
  const trayShows = (text: RegExp) =>
    vi.waitUntil(async () => text.test(await client.tray().tooltip()), TIMEOUT_MS)
  const popup = await client.window('popup')
  // A popup is already open after login. It has to go first, or the check for no popup during
  // focus mode would fail.
  await clickToClose(popup.getByRole('button', { name: '我知道了' }))
  await vi.waitUntil(() => !client.hasWindow('popup'), TIMEOUT_MS)

  await client.tray().choose('开启专注模式', '30 分钟')
  await trayShows(/专注模式中，到 \d\d:\d\d 自动恢复/)
  await remind('专注时来的')
  // `hasWindow` looks just once, so the test first waits until the tray has counted the reminder.
  await trayShows(/1 条未读提醒/)
  expect(client.hasWindow('popup')).toBe(false)

  await client.tray().choose(/^结束专注模式/)
  await trayShows(/未读提醒$/)
  await remind('专注后来的')
  const next = await client.window('popup')
  await next.getByText('专注后来的').waitFor()
  expect(await next.getByText('专注时来的').count()).toBe(0)
})
