/*
 * Cuts off the GET responses of the plan service, checks that two screens say so, then lifts the
 * fault and checks that they recover.
 */
import { expect } from 'vitest'
import { test } from './harness'

test('if responses break off, the plan screens report missing data instead of an empty day', async ({
  client,
}) => {
  const main = await client.login('顾明岩')
  await client.service.fault({ path: '/api/plan/*', method: 'GET', cut: true })
  await client.openScreen('plans/schedule')
  await main.getByText('计划提醒没取到（数据服务暂时不可用）').waitFor()
  const today = main.getByRole('button', { name: /^今天/ })
  await expect.poll(() => today.innerText()).toContain('取不到')
  await client.openScreen('plans/members')
  await main.getByText('下属名单：数据服务暂时不可用').waitFor()
  // A list that couldn't be fetched must not look like a person who has nobody to supervise.
  expect(await main.getByText('当前身份没有可看的下属计划').count()).toBe(0)

  await client.service.clearFaults()
  await main.getByRole('button', { name: '重试' }).click()
  await main.getByRole('button', { name: '重试' }).waitFor({ state: 'detached' })
  await client.openScreen('plans/schedule')
  await expect.poll(() => today.innerText()).not.toContain('取不到')
})
