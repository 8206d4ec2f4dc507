import { expect, vi } from 'vitest'
import { test } from './harness'

test('a page stays where it is, opens nothing and is permitted only to copy', async ({
  client,
}) => {
  const main = await client.window('main')
  await main.getByRole('button', { name: '登录', exact: true }).waitFor()
  const address = main.url()

  const answers = await main.evaluate(async () => {
    const answerTo = (asked: Promise<unknown>) =>
      asked.then(
        () => 'yes',
        () => 'no',
      )
    location.href = 'https://oa.example/'
    return {
      opened: window.open('https://oa.example/'),
      copying: await answerTo(navigator.clipboard.writeText('岚禾')),
      reading: await answerTo(navigator.clipboard.readText()),
      notifying: await Notification.requestPermission(),
      node: 'require' in globalThis || 'process' in globalThis,
    }
  })

  expect(answers).toEqual({
    opened: null,
    copying: 'yes',
    reading: 'no',
    notifying: 'denied',
    node: false,
  })
  expect(main.url()).toBe(address)

  await main.evaluate(() => {
    Object.assign(globalThis, { old: true })
    location.reload()
  })
  await vi.waitUntil(() => main.evaluate(() => !('old' in globalThis)).catch(() => false))
  await main.getByRole('button', { name: '登录', exact: true }).waitFor()
})

test('the tray opens the window, and ends the client', async ({ client }) => {
  const main = await client.window('main')
  const tray = client.tray()
  await vi.waitUntil(async () => (await tray.tooltip()) === '岚禾百货·OA：未登录，提醒已暂停')

  await client.closeByHand(main)
  await vi.waitUntil(async () => !(await client.isShown(main)))
  await tray.doubleClick()
  await vi.waitUntil(() => client.isShown(main))

  await tray.choose('退出岚禾百货·OA')
  await client.ended()
})
