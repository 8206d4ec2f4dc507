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
  // One round isn't enough, as objects that it frees may have kept others alive.
  for (let round = 0; round < 3; round += 1) await devtools.send('HeapProfiler.collectGarbage')
}

/** A page's performance counters, such as main-thread time, elements and listeners. */
export const countersOf = (page: Page) =>
  withDevtools(page, async (devtools) => {
    await collectGarbage(devtools)
    await devtools.send('Performance.enable')
    const { metrics } = await devtools.send('Performance.getMetrics')
    return Object.fromEntries(metrics.map(({ name, value }) => [name, value]))
  })

/**
 * The number of live objects in a page. Unlike the heap size, it doesn't grow when code is
 * compiled.
 */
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

async function rendererProcesses(browser: Browser) {
  const devtools = await browser.newBrowserCDPSession()
  const { processInfo } = await devtools.send('SystemInfo.getProcessInfo')
  await devtools.detach()
  return processInfo.filter(({ type }) => type === 'renderer')
}

/**
 * Returns the id of a page's renderer process. Chromium doesn't report which process belongs to
 * which page, so the page is kept busy, and the process that used the most CPU time is taken.
 */
async function processOf(browser: Browser, page: Page): Promise<number> {
  for (;;) {
    const before = new Map(
      (await rendererProcesses(browser)).map(({ id, cpuTime }) => [id, cpuTime]),
    )
    await page.evaluate(() => {
      for (const end = performance.now() + 500; performance.now() < end;);
    })
    const [most, next] = (await rendererProcesses(browser))
      .map(({ id, cpuTime }) => ({ id, seconds: cpuTime - (before.get(id) ?? cpuTime) }))
      .sort((a, b) => b.seconds - a.seconds)
    // Repeats while another window is loading, as that uses CPU time, too.
    if (most && most.seconds > 4 * (next?.seconds ?? 0)) return most.id
  }
}

/**
 * Memory of these pages in kilobytes, after garbage collection. Shared memory isn't counted: it
 * contains the images that a graphics card would otherwise hold.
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
