import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { columns } from '../src/renderer/routes/catalog'
import { test } from './harness'

const CONTROLS = 'main :is(button, a[href], [role="switch"], input)'
/** How many controls of one kind to test, such as the same button in each row of a table. */
const TESTED_PER_KIND = 2
const NOTEBOOK = { width: 1366, height: 768 }

/** Moves the mouse to the visible controls, and returns those that move away from the mouse. */
async function movedControls(main: Page) {
  const aims = await main.evaluateHandle(
    ([selector, most]) => {
      const kinds = new Map<string, number>()
      return [...document.querySelectorAll<HTMLElement>(selector)].flatMap((control) => {
        const { left, top, width, height } = control.getBoundingClientRect()
        const [x, y] = [left + width / 2, top + height / 2]
        const isSeen =
          control.checkVisibility({ opacityProperty: true }) &&
          control.contains(document.elementFromPoint(x, y))
        const kind = `${control.className} ${control.textContent.replace(/\d+/g, '')}`
        const count = (kinds.get(kind) ?? 0) + Number(isSeen)
        kinds.set(kind, count)
        return isSeen && count <= most ? [{ control, x, y }] : []
      })
    },
    [CONTROLS, TESTED_PER_KIND] as const,
  )
  const moved: string[] = []
  const spots = await aims.evaluate((all) => all.map(({ x, y }) => ({ x, y })))
  for (const [at, { x, y }] of spots.entries()) {
    await main.mouse.move(x, y)
    const movedAway = await aims.evaluate(async (all, at) => {
      for (let frame = 0; frame < 2; frame += 1) await new Promise(requestAnimationFrame)
      const { control, x, y } = all[at] ?? {}
      const isThere = control?.contains(document.elementFromPoint(x ?? 0, y ?? 0))
      return isThere ? null : control?.outerHTML.slice(0, 200)
    }, at)
    if (movedAway !== null) moved.push(movedAway ?? '')
    await main.mouse.move(1, 1)
  }
  return moved
}

/** Tests again if controls have moved away: the first time, late data may have pushed them. */
async function alwaysMovedControls(main: Page) {
  const moved = await movedControls(main)
  return moved.length > 0 ? movedControls(main) : []
}

/**
 * Records the positions of the first table's header and of everything above it. The returned
 * function lists what has moved since.
 */
async function watchHeaders(main: Page) {
  const headers = await main.evaluateHandle(() =>
    [
      ...document.querySelectorAll('.panes > .above > *'),
      ...[...document.querySelectorAll('.panes > .rows > :first-child thead')].slice(0, 1),
    ].map((header) => ({ header, top: header.getBoundingClientRect().top })),
  )
  return () =>
    headers.evaluate((all) =>
      all.flatMap(({ header, top }) => {
        const moved = header.isConnected ? header.getBoundingClientRect().top - top : 0
        return Math.abs(moved) < 1 ? [] : `${header.className || header.tagName} moved by ${moved}`
      }),
    )
}

/**
 * The mouse is tested once per screen, for the first of these people who can open the screen. To
 * save time, the boss opens only the screens that nobody else can open.
 */
const PEOPLE = [
  ['operator', '程小溪'],
  ['hq', '沈书岚'],
  ['admin', '周予安'],
  ['boss', '顾明岩'],
] as const

test.for(PEOPLE)(
  'the screens for the role %s load without warnings, and nothing moves under the pointer',
  async ([role, person], { client }) => {
    await client.login(person)
    await (await client.openScreen('settings/preferences')).setViewportSize(NOTEBOOK)
    for (const column of columns) {
      for (const tab of column.tabs) {
        const [first] = PEOPLE.find(([each]) => tab.roles.includes(each)) ?? []
        if (!tab.roles.includes(role) || (role === 'boss' && role !== first)) continue
        await client.service.fault({ path: '*', held: true })
        const main = await client.openScreen(tab.screen)
        const screen = main.getByRole('main')
        await screen.locator('.shown > *').first().waitFor({ state: 'attached' })
        const movedHeaders = await watchHeaders(main)
        await client.service.clearFaults()
        await expect
          .poll(() => screen.locator('.td-skeleton, [aria-busy=true], .is-loading').count(), {
            message: `${tab.screen} is still loading`,
          })
          .toBe(0)
        const isMissing = await screen.locator('[data-block="placeholder.n1"]').isVisible()
        expect(isMissing, `${tab.screen} has no line in the screens.ts of its area`).toBe(false)
        expect.soft(await movedHeaders(), `${tab.screen} moved when its data arrived`).toEqual([])
        if (role === first)
          expect
            .soft(await alwaysMovedControls(main), `${tab.screen} moves away from the pointer`)
            .toEqual([])
      }
    }
  },
)
