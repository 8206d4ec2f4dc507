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
    await devtools.send('HeapProfiler.collectGarbage')
    await devtools.send('Performance.enable')
    const { metrics } = await devtools.send('Performance.getMetrics')
    return Object.fromEntries(metrics.map(({ name, value }) => [name, value]))
  })

/** Memory of all processes that draw pages, shared parts counted once. */
export async function pageMemory(browser: Browser): Promise<number> {
  const devtools = await browser.newBrowserCDPSession()
  const { processInfo } = await devtools.send('SystemInfo.getProcessInfo')
  await devtools.detach()
  return processInfo
    .filter(({ type }) => type === 'renderer')
    .map(({ id }) => /^Pss:\s+(\d+)/m.exec(readFileSync(`/proc/${id}/smaps_rollup`, 'utf8'))?.[1])
    .reduce((sum, kilobytes) => sum + Number(kilobytes), 0)
}
