/*
 * Gives links to `mv.openLink` and checks where they lead: to a screen of the client, to a browser
 * tab or nowhere. The last step clicks a menu entry instead and checks the address that the
 * browser requests.
 */
import { expect } from 'vitest'
import { test } from './harness'

const PAGES = [
  ['/m/inbox?from=qq', 'messages'],
  ['/plan/todo/12', 'tasks'],
  ['/plan/goals', 'plans'],
  ['/settings', 'settings'],
  ['/ai?conversation_id=3', 'assistant'],
] as const

test('a link opens its screen or a site in the browser, and an empty or unencrypted link opens nothing', async ({
  client,
}) => {
  const main = await client.login('顾明岩')
  const follow = (link: string) => main.evaluate((raw) => mv.openLink(raw), link)
  // `#/oa/plans/0` splits into `#`, `oa`, `plans` and `0`, so index 2 is the column.
  const column = () => main.evaluate(() => location.hash.split('/')[2])

  for (const [link, opened] of PAGES) {
    await follow(link)
    await expect.poll(column).toBe(opened)
  }

  const before = main.context().pages().length
  expect(await follow('http://fenxi.lanhe.example/')).toMatchObject({ kind: 'blocked' })
  expect(await follow('')).toEqual({ kind: 'none' })
  expect(main.context().pages()).toHaveLength(before)

  await follow('/reports/3')
  await client.tab('/reports/3')

  // The wait starts before the click, as it would miss a request that was sent earlier.
  const navigation = main
    .context()
    .waitForEvent('request', (request) => request.isNavigationRequest())
  await main.getByRole('button', { name: '每日日报' }).click()
  expect((await navigation).url()).toContain('https://fenxi.lanhe.example/ribao/')
})
