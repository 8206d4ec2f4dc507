/*
 * Follows reminders from the service to the popup and on to the unread count in the tray tooltip.
 * Reminders are sent to the service, then the main window is told to poll, and the popup is
 * awaited by its text. One test goes through opening, marking as read with a failure in between,
 * and snoozing.
 */
import { expect } from 'vitest'
import { test, until } from './harness'
import type { Client } from './harness'
import { clickToClose } from './mouse'

const POPUP = { width: 380, height: 260 }

/** Sends an urgent reminder, which the popup lists even in a summary. */
const send = (client: Client, title: string) =>
  client.service.remind({ person: 'admin', title, level: 'urgent' })

/** Waits until the popup shows this reminder. */
async function popupWith(client: Client, title: string) {
  const popup = await client.window('popup')
  await popup.getByText(title).waitFor()
  return popup
}

async function remind(client: Client, title: string) {
  await send(client, title)
  // Needs a main window, so it works only after the login; the polling saves waiting for the
  // client's own next poll.
  await (await client.window('main')).evaluate(() => mv.pollNow())
  return popupWith(client, title)
}

/**
 * A tooltip without the count at its end yields 0; one ending in ：12 条未读提醒 yields 12.
 */
const unreadOnTray = async (client: Client) =>
  Number(/：(\d+) 条未读提醒$/.exec(await client.tray().tooltip())?.[1] ?? 0)

test('the reminder popup opens in the corner, updates the count on the tray, and can open, snooze and mark reminders as read', async ({
  client,
}) => {
  const closed = () => until('the popup to close', () => !client.hasWindow('popup'))

  // Sent before the login, so the popup has to appear without a forced poll.
  await send(client, '买家催发货')
  const main = await client.login('周予安')
  const first = await popupWith(client, '买家催发货')
  // Runs inside the popup, hence the size is passed as an argument. With 1920 available pixels,
  // the right edge has to be at 1908, which leaves a gap of 12.
  await until('the popup in the corner', () =>
    first.evaluate(
      ({ width, height }) =>
        innerWidth === width &&
        innerHeight === height &&
        screenX + outerWidth + 12 === screen.availWidth &&
        screenY + outerHeight + 12 === screen.availHeight,
      POPUP,
    ),
  )
  await clickToClose(first.getByRole('button', { name: '去处理' }))
  await closed()
  await until('the inbox', () => main.url().includes('#/oa/messages/'))

  // The baseline for the rest of the test: two reminders raise it by 2, and marking them as read
  // has to bring it back.
  const unreadBefore = await unreadOnTray(client)
  const second = await remind(client, '户外折叠椅低于安全库存')
  await remind(client, '推广预算今天已用完')
  await second.getByRole('heading', { name: '你有 2 条未查阅消息，请尽快处理' }).waitFor()
  await expect.poll(() => unreadOnTray(client)).toBe(unreadBefore + 2)

  // Four more on top of the two still listed make the 6 in the heading.
  await client.service.remind({ person: 'admin', level: 'urgent', count: 4 })
  await main.evaluate(() => mv.pollNow())
  await second.getByRole('heading', { name: '你有 6 条未查阅消息，请尽快处理' }).waitFor()
  // One of the six requests fails, so the popup stays open and reports a single reminder as
  // unmarked. The second click then meets no fault.
  await client.service.fault({ path: '/api/hub/messages/*/read', status: 503, times: 1 })
  await second.getByRole('button', { name: '我知道了' }).click()
  const problem = second.getByText('有 1 条没标成已读，请检查网络后再点一次')
  await problem.waitFor()
  const top = (await problem.boundingBox())?.y
  const list = await second.getByRole('list').boundingBox()
  // The message has to start exactly where the list ends, at the list's top plus its height.
  expect(top, 'the error message covers no reminder').toBe(list && list.y + list.height)
  await clickToClose(second.getByRole('button', { name: '我知道了' }))
  await closed()
  await until('the count on the tray', async () => (await unreadOnTray(client)) === unreadBefore)

  const third = await remind(client, '两笔订单快超时')
  await third.getByRole('button', { name: '稍后提醒' }).click()
  await clickToClose(third.getByRole('button', { name: '1 小时' }))
  await closed()
})
