import { readFileSync } from 'node:fs'
import type { Browser, CDPSession, Page } from 'playwright-core'

async function withDevtools<T>(page: Page, ask: (devtools: CDPSession) => Promise<T>) {
  const devtools = await page.context().newCDPSession(page)
  try {
    return await ask(devtools)
  } finally {
    await devtools.detach()
  }
}

async function collectGarbage(devtools: CDPSession) {
  // What the first round sets free can hold more.
  for (let round = 0; round < 3; round += 1) await devtools.send('HeapProfiler.collectGarbage')
}

/** The counters of a page, such as its seconds at work, its elements and its listeners. */
export const countersOf = (page: Page) =>
  withDevtools(page, async (devtools) => {
    await collectGarbage(devtools)
    await devtools.send('Performance.enable')
    const { metrics } = await devtools.send('Performance.getMetrics')
    return Object.fromEntries(metrics.map(({ name, value }) => [name, value]))
  })

/** How many objects a page holds. Unlike the heap, they don't grow by code that gets compiled. */
export const objectsOf = (page: Page) =>
  withDevtools(page, async (devtools) => {
    await collectGarbage(devtools)
    const { result: base } = await devtools.send('Runtime.evaluate', {
      expression: 'Object.prototype',
    })
    const { objects } = await devtools.send('Runtime.queryObjects', {
      prototypeObjectId: String(base.objectId),
    })
    const { result: count } = await devtools.send('Runtime.callFunctionOn', {
      objectId: String(objects.objectId),
      functionDeclaration: 'function () { return this.length }',
    })
    return Number(count.value)
  })

async function drawingProcesses(browser: Browser) {
  const devtools = await browser.newBrowserCDPSession()
  const { processInfo } = await devtools.send('SystemInfo.getProcessInfo')
  await devtools.detach()
  return processInfo.filter(({ type }) => type === 'renderer')
}

/** Chromium doesn't tell which process draws a page: it is the one that works when the page does. */
async function processOf(browser: Browser, page: Page): Promise<number> {
  for (;;) {
    const before = new Map(
      (await drawingProcesses(browser)).map(({ id, cpuTime }) => [id, cpuTime]),
    )
    await page.evaluate(() => {
      for (const end = performance.now() + 500; performance.now() < end;);
    })
    const [most, next] = (await drawingProcesses(browser))
      .map(({ id, cpuTime }) => ({ id, seconds: cpuTime - (before.get(id) ?? cpuTime) }))
      .sort((a, b) => b.seconds - a.seconds)
    // A window that still loads works as well, and would be taken for this one.
    if (most && most.seconds > 4 * (next?.seconds ?? 0)) return most.id
  }
}

/**
 * Kilobytes that these pages need: without garbage, and without the memory shared between
 * processes, which has the pictures that a graphics card would hold.
 */
export async function memoryOf(browser: Browser, pages: readonly Page[]): Promise<number> {
  let sum = 0
  for (const page of pages) {
    const id = await processOf(browser, page)
    await withDevtools(page, collectGarbage)
    const status = readFileSync(`/proc/${id}/status`, 'utf8')
    for (const [, kilobytes] of status.matchAll(/^Rss(?:Anon|File):\s+(\d+)/gm))
      sum += Number(kilobytes)
  }
  return sum
}
