import { expect } from 'vitest'
import { test, until } from './harness'
import type { Client } from './harness'

const POPUP = { width: 380, height: 260 }

/** A new reminder, and the popup that tells of it. */
async function remind(client: Client, title: string) {
  await client.service.remind({ person: 'operator', title })
  await (await client.window('main')).evaluate(() => mv.pollNow())
  const popup = await client.window('popup')
  await popup.getByText(title).waitFor()
  return popup
}

const trayCounts = (client: Client, unread: string) =>
  until('the count on the tray', async () => (await client.tray().tooltip()) === `橙溪·OA${unread}`)

test('a reminder pops up in the corner, counts on the tray and is dealt with there', async ({
  client,
}) => {
  const main = await client.login('程小溪')

  const first = await remind(client, '买家催发货')
  await trayCounts(client, '：1 条未读提醒')
  await until('the popup to lie in the corner', () =>
    first.evaluate(
      ({ width, height }) =>
        innerWidth === width &&
        innerHeight === height &&
        screenX + outerWidth + 12 === screen.availWidth &&
        screenY + outerHeight + 12 === screen.availHeight,
      POPUP,
    ),
  )
  await remind(client, '户外折叠椅低于安全库存')
  await first.getByRole('heading', { name: '你有 2 条未查阅消息，请尽快处理' }).waitFor()
  await first.getByRole('button', { name: '我知道了' }).click()
  await until('the popup to close', () => !client.has('popup'))
  await trayCounts(client, '')

  const second = await remind(client, '推广预算今天已用完')
  await second.getByRole('button', { name: '稍后提醒' }).click()
  await second.getByRole('button', { name: '1 小时' }).click()
  await until('the popup to close', () => !client.has('popup'))

  const third = await remind(client, '本周排班表已更新')
  expect(await third.getByRole('listitem').count()).toBe(1)
  await third.getByRole('button', { name: '去处理' }).click()
  await until('the inbox', () => !client.has('popup') && main.url().includes('#/oa/messages/'))
})
