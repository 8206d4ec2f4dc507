import { expect } from 'vitest'
import { columns } from '../src/renderer/routes/catalog'
import { test } from './harness'

test.for([
  ['hq', '沈书岚'],
  ['operator', '程小溪'],
  ['admin', '周予安'],
] as const)(
  'each screen of %s comes to rest, without a complaint',
  async ([role, person], { client }) => {
    await client.login(person)
    for (const column of columns) {
      for (const tab of column.tabs) {
        if (!tab.roles.includes(role)) continue
        const main = await client.openScreen(tab.screen)
        await main.getByRole('heading', { level: 1, name: tab.title }).waitFor()
        const screen = main.getByRole('main')
        await expect
          .poll(() => screen.locator('.td-skeleton, [aria-busy=true], .is-loading').count(), {
            message: `${tab.screen} is still loading`,
          })
          .toBe(0)
      }
    }
  },
)
