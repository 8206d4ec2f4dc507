/**
 * Measures the client's performance, mostly compared with a simple page in the same run, as
 * absolute times mean little on shared machines. `npm run bench` prints the results beside their
 * limits.
 */
import { statSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import type { Page, Request } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openClient } from '../../tests/harness'
import type { Client } from '../../tests/harness'
import { countersOf, memoryOf, objectsOf } from './devtools'
import { median, report } from './report'

const ROUNDS = 9
/** For measurements in which a single frame makes a difference. */
const MANY_ROUNDS = 25
const PERSON = '沈书岚'
const pageOf = (name: string) => new URL(`../../dist/bench/${name}.html`, import.meta.url).href

let client: Client
let main: Page
let blank: Page

beforeAll(async () => {
  client = await openClient()
  main = await client.window('main')
  blank = await main.context().newPage()
  await Promise.all([main, blank].map(watchPaint))
  await blank.goto(pageOf('empty'))
})
afterAll(async () => {
  await client.stop()
  report.print()
})

const PLACES = {
  blank: '#content',
  login: '.login',
  home: '.lists li',
  popup: '.popup li',
} as const

/** Makes a page record when each of the `PLACES` first appears, from its next load on. */
const watchPaint = (page: Page) =>
  page.addInitScript((places: readonly string[]) => {
    const seen: Record<string, number> = {}
    Object.assign(window, { seen })
    const check = () => {
      for (const place of places)
        if (document.querySelector(place)) seen[place] ??= performance.now()
      if (performance.now() < 10_000) requestAnimationFrame(check)
    }
    requestAnimationFrame(check)
  }, Object.values(PLACES))

/** Milliseconds from the start of a reload until the element appears. */
async function paintTime(page: Page, place: keyof typeof PLACES): Promise<number> {
  await page.evaluate(() => {
    Object.assign(window, { seen: undefined })
    location.reload()
  })
  const time = await page.waitForFunction(
    (wanted) => (window as { seen?: Record<string, number> }).seen?.[wanted],
    PLACES[place],
  )
  return Number(await time.jsonValue())
}

/**
 * The time until a page shows the element ÷ the time until an empty page shows its text. Loads the
 * two pages in turn, as the machine's speed varies.
 */
async function paintRatio(page: Page, place: keyof typeof PLACES, rounds = ROUNDS) {
  const times: number[] = []
  const blankTimes: number[] = []
  for (let round = 0; round < rounds; round += 1) {
    times.push(await paintTime(page, place))
    blankTimes.push(await paintTime(blank, 'blank'))
  }
  return median(times) / median(blankTimes)
}

/** The total size of the scripts that a page loads before the element appears. */
async function scriptSize(page: Page, place: keyof typeof PLACES) {
  const scripts = new Set<string>()
  const record = (request: Request) => {
    if (request.resourceType() === 'script') scripts.add(request.url())
  }
  page.on('request', record)
  await paintTime(page, place)
  page.off('request', record)
  return [...scripts].reduce((sum, url) => sum + statSync(fileURLToPath(url)).size, 0)
}

test('time until the first paint, and size of the scripts loaded by then', async () => {
  report.add('first paint: login screen ÷ empty page', await paintRatio(main, 'login'), 2.5)
  await blank.goto(pageOf('vue_alone'))
  await blank.waitForSelector('#content')
  const vueAlone = await scriptSize(blank, 'blank')
  report.add(
    'script: main window ÷ page with Vue alone',
    (await scriptSize(main, 'login')) / vueAlone,
    7,
  )
  await blank.goto(pageOf('empty'))

  await client.login(PERSON)
  // After the reloads above, logging in doesn't open the home page.
  await main.getByRole('button', { name: '工作首页' }).click()
  await main.getByRole('heading', { name: '今日日程' }).waitFor()
  report.add('first paint: main window with data ÷ empty page', await paintRatio(main, 'home'), 4)
  const popup = await client.window('popup')
  await watchPaint(popup)
  report.add(
    'first reminder in the popup ÷ empty page',
    await paintRatio(popup, 'popup', MANY_ROUNDS),
    1.8,
  )
  report.add(
    'script: popup ÷ page with Vue alone',
    (await scriptSize(popup, 'popup')) / vueAlone,
    1.2,
  )
})

test('long list compared with a short one', async () => {
  const page = await main.context().newPage()
  await page.goto(pageOf('lists'))
  const show = (kind: string, count: number) =>
    page.evaluate(
      (list) =>
        (
          window as unknown as {
            show: (...list: unknown[]) => Promise<{ time: number; elements: number }>
          }
        ).show(...list),
      [kind, count],
    )
  const long: number[] = []
  const short: number[] = []
  for (let round = 0; round < ROUNDS; round += 1) {
    long.push((await show('long', 2_000)).time)
    short.push((await show('plain', 50)).time)
  }
  report.add('2,000 rows ÷ plain table of 50', median(long) / median(short), 1.3)
  report.add('elements of 2,000 rows', (await show('long', 2_000)).elements, 600)
  await page.close()
})

test('memory of three windows', async () => {
  const fresh = await openClient()
  const page = await fresh.login(PERSON)
  await page.evaluate(() => mv.aiPopout({ conversationId: null }))
  const windows = [page, await fresh.window('ai_window'), await fresh.window('popup')]
  const browser = page.context().browser()
  if (!browser) throw new Error('the windows have no browser')
  const blanks: Page[] = []
  while (blanks.length < windows.length) {
    const empty = await page.context().newPage()
    await empty.goto(pageOf('empty'))
    blanks.push(empty)
  }
  const ratio = (await memoryOf(browser, windows)) / (await memoryOf(browser, blanks))
  report.add('memory: three windows ÷ three empty pages', ratio, 1.3)
  await fresh.stop()
})

/** Entries of the side menu, each with an element that appears only once its screen has loaded. */
const SCREENS = [
  ['消息中心', '[id^=msg-]'],
  ['工作计划', 'tr[data-index]'],
  ['偏好设置', '.setting-row'],
] as const

/**
 * Opens the `SCREENS` in turn, `rounds` times. Returns how long each change took, from the click
 * until all lists of the screen were painted.
 */
const walkScreens = (page: Page, rounds: number) =>
  page.evaluate(
    async ([screens, times]) => {
      const nextFrame = () => new Promise(requestAnimationFrame)
      const buttons = [...document.querySelectorAll<HTMLElement>('nav[aria-label="栏目"] button')]
      const isLoaded = (data: string) =>
        document.querySelector(data) &&
        !document.querySelector('main :is([aria-busy="true"], .td-skeleton)')
      const durations: number[] = []
      for (let round = 0; round < times; round += 1)
        for (const [entry, data] of screens) {
          const started = performance.now()
          buttons.find(({ textContent }) => textContent.includes(entry))?.click()
          while (!isLoaded(data)) await nextFrame()
          await nextFrame()
          durations.push(performance.now() - started)
        }
      return durations
    },
    [SCREENS, rounds] as const,
  )

test('time of screen changes, and leaks after 400 of them', async () => {
  const count = async (): Promise<Record<string, number>> => ({
    ...(await countersOf(main)),
    objects: await objectsOf(main),
  })
  await walkScreens(main, 20)
  const early = await count()
  const times = await walkScreens(main, 114)
  const late = await count()

  const blankTimes: number[] = []
  while (blankTimes.length < MANY_ROUNDS) blankTimes.push(await paintTime(blank, 'blank'))
  /** The 95th percentile. */
  const slow = times.sort((a, b) => a - b)[Math.floor(times.length * 0.95)] ?? NaN
  report.add('change of screen ÷ empty page', slow / median(blankTimes), 2.5)
  for (const [what, counter, limit] of [
    ['elements', 'Nodes', 1],
    ['listeners', 'JSEventListeners', 1],
    ['live objects', 'objects', 1.02],
  ] as const)
    report.add(
      `${what}: screen change 400 ÷ 60`,
      (late[counter] ?? NaN) / (early[counter] ?? NaN),
      limit,
    )
})

test('a hidden window does hardly any work and runs no endless animation', async () => {
  await client.closeWindow(main)
  const before = await countersOf(main)
  await new Promise((resolve) => setTimeout(resolve, 15_000))
  const after = await countersOf(main)
  const perMinute = (Number(after.TaskDuration) - Number(before.TaskDuration)) * 4_000
  report.add('idle: milliseconds of work a minute', perMinute, 1)
  const endless = await main.evaluate(
    () =>
      document
        .getAnimations()
        .filter((each) => each.effect?.getComputedTiming().iterations === Infinity).length,
  )
  expect(endless).toBe(0)
})
