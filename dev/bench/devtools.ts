import { readFileSync } from 'node:fs'
import type { Browser, CDPSession, Page } from 'playwright-core'

export async function withDevtools<T>(page: Page, ask: (devtools: CDPSession) => Promise<T>) {
  const devtools = await page.context().newCDPSession(page)
  try {
    return await ask(devtools)
  } finally {
    await devtools.detach()
  }
}

/** The counters of a page: seconds at work, elements, listeners, bytes in use. */
export const countersOf = (page: Page) =>
  withDevtools(page, async (devtools) => {
    // What the first round sets free can hold more.
    for (let round = 0; round < 3; round += 1) await devtools.send('HeapProfiler.collectGarbage')
    await devtools.send('Performance.enable')
    const { metrics } = await devtools.send('Performance.getMetrics')
    return Object.fromEntries(metrics.map(({ name, value }) => [name, value]))
  })

async function drawingProcesses(browser: Browser) {
  const devtools = await browser.newBrowserCDPSession()
  const { processInfo } = await devtools.send('SystemInfo.getProcessInfo')
  await devtools.detach()
  return processInfo.filter(({ type }) => type === 'renderer')
}

/** Chromium doesn't tell which process draws a page: it is the one that works when the page does. */
async function processOf(browser: Browser, page: Page): Promise<number> {
  const before = new Map((await drawingProcesses(browser)).map(({ id, cpuTime }) => [id, cpuTime]))
  await page.evaluate(() => {
    for (const end = performance.now() + 500; performance.now() < end;);
  })
  const worked = (await drawingProcesses(browser))
    .map(({ id, cpuTime }) => ({ id, seconds: cpuTime - (before.get(id) ?? cpuTime) }))
    .sort((a, b) => b.seconds - a.seconds)
  return worked[0]?.id ?? 0
}

/** Kilobytes in use for these pages, as a task manager shows them. */
export async function memoryOf(browser: Browser, pages: readonly Page[]): Promise<number> {
  let sum = 0
  for (const page of pages) {
    const id = await processOf(browser, page)
    sum += Number(/^VmRSS:\s+(\d+)/m.exec(readFileSync(`/proc/${id}/status`, 'utf8'))?.[1])
  }
  return sum
}
