/*
 * Checks the company and shop filters in the top bar and the notice about outdated data. The
 * filter tests choose an option and then look for the matching dashboard request in the service's
 * record, or for a changed count on the screen. The last test lets the data load, makes the
 * service fail, and drives the client's poll by hand until the notice appears and, after
 * `clearFaults`, disappears.
 */
import type { Page } from 'playwright-core'
import { vi } from 'vitest'
import { TIMEOUT_MS, test, until } from './harness'
import type { Client } from './harness'

/**
 * Finds the whole select around the named combobox, so that it can be clicked and the chosen
 * option's text can be looked up in it.
 */
const box = (main: Page, name: string) =>
  main.locator('.el-select').filter({ has: main.getByRole('combobox', { name }) })

async function pick(main: Page, name: string, option: string) {
  await box(main, name).click()
  await main.getByRole('option', { name: option }).click()
}

/** Waits until the client has requested the dashboard of this company and shop. */
const dashboardRequested = (client: Client, company: string, shop?: string) =>
  until(`the dashboard of ${company} ${shop ?? ''}`, async () =>
    (await client.service.requests()).some(
      ({ path, query }) =>
        path.endsWith('/dashboard') && query.company === company && query.shop_code === shop,
    ),
  )

test('choosing a company or shop by mouse or keyboard loads its data', async ({ client }) => {
  const main = await client.login('沈书岚')
  await main.getByRole('button', { name: '待办清单' }).click()
  await pick(main, '公司', '素岩')
  // Without a shop, only a request that has no `shop_code` counts. The search covers earlier
  // requests too, so each step chooses a combination that no step before it has chosen, or the
  // wait could pass at once.
  await dashboardRequested(client, 'suyan')
  await pick(main, '店铺', '素岩厨具批发店')
  await dashboardRequested(client, 'suyan', 'suyan_kitchen')

  await main.getByRole('combobox', { name: '公司' }).focus()
  // Opens the list, moves to another company and chooses it without the mouse.
  for (const key of ['Enter', 'ArrowDown', 'Enter']) await main.keyboard.press(key)
  await box(main, '公司').getByText('橙溪').waitFor()
  // The shop belonged to the previous company, so changing the company must set the filter back to
  // all shops.
  await box(main, '店铺').getByText('全部店铺').waitFor()
  await dashboardRequested(client, 'chengxi')
  await box(main, '店铺').click()
  await main.getByRole('option', { name: '橙溪' }).first().waitFor()
})

test('a shop chosen on one tab also applies on a tab without the shop filter, until the user clears it', async ({
  client,
}) => {
  const main = await client.login('顾明岩')
  await main.getByRole('button', { name: '待办清单' }).click()
  await pick(main, '店铺', '素岩厨具批发店')
  await main.getByRole('tab', { name: '派出任务' }).click()
  const count = main.getByText(/^我派出去还没结束的 \d+ 件/)
  // Read while the shop still limits the list. The wait at the end needs other shops to have such
  // tasks, as the text would otherwise stay the same.
  const before = await count.textContent()
  await main.getByRole('button', { name: '不再只看素岩厨具批发店' }).click()
  await until('the other shops', async () => (await count.textContent()) !== before)
})

test('data are marked as outdated while the service is unreachable, and reload once it is back', async ({
  client,
}) => {
  const main = await client.login('沈书岚')
  await main.getByRole('button', { name: '消息中心' }).click()
  const dataDate = main.getByText(/截至 \d{4}-\d\d-\d\d（周.）/)
  await dataDate.waitFor()
  // The faults must not hit the first load, because the notice is about data that were fetched
  // earlier. Requests without a `block` are skipped by `?.`.
  await until('the rest of the data', async () =>
    (await client.service.requests()).some(({ query }) => query.block?.includes('digest')),
  )

  await client.service.fault({ path: '/api/plan/todo/data-rev', status: 503 })
  await client.service.fault({ path: '/api/home/v4/dashboard', redirect: '/elsewhere' })
  const notice = main.getByRole('alert', { name: '数据不是最新' })
  // Makes the data look 15 minutes old, so that the poll loads them again, which now fails. One poll
  // isn't enough if the data are still arriving.
  const isOutdated = async () => {
    await main.evaluate(() => {
      // Bound because `performance.now` throws when called without its object. Each call wraps the
      // clock left by the previous one, so after three attempts it is 45 minutes ahead.
      const now = performance.now.bind(performance)
      performance.now = () => now() + 15 * 60_000
      return mv.pollNow()
    })
    return notice.isVisible()
  }
  await vi.waitUntil(isOutdated, { ...TIMEOUT_MS, interval: 1000 })
  await notice.getByText(/^网络连接不上；以下是 .* 取到的数据，恢复后会自动刷新$/).waitFor()
  // The old data stay on the screen with their date while the notice is shown.
  await dataDate.waitFor()

  await client.service.clearFaults()
  // Polls every second, as the client's own poll may be a minute away.
  const isRenewed = async () => {
    await main.evaluate(() => mv.pollNow())
    return notice.isHidden()
  }
  await vi.waitUntil(isRenewed, { ...TIMEOUT_MS, interval: 1000 })
  await dataDate.waitFor()
})
