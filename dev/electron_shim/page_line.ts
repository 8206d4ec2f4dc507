import type { Page } from 'playwright-core'
import { HEAR, TELL, pack, unpack } from './page_channel'
import type { FromHost, FromPage } from './page_channel'

/**
 * Opens the message channel between host and page. It uses Chromium's own protocol for speed:
 * Electron answers a request within a fraction of a millisecond, and pages send a dozen of them
 * before they show anything.
 */
export async function openLine(
  page: Page,
  onWords: (words: FromPage, answer: (words: FromHost) => void) => void,
) {
  const devtools = await page.context().newCDPSession(page)
  /** Without `contextId`, the message goes to the current document, if that one listens. */
  async function tell(words: FromHost, contextId?: number) {
    const expression = `globalThis.${HEAR}?.(${JSON.stringify(pack(words))})`
    // The page may have closed by now.
    await devtools.send('Runtime.evaluate', { expression, contextId }).catch(() => null)
  }
  devtools.on('Runtime.bindingCalled', ({ payload, executionContextId }) => {
    onWords(unpack(payload) as FromPage, (words) => void tell(words, executionContextId))
  })
  await devtools.send('Runtime.enable')
  await devtools.send('Runtime.addBinding', { name: TELL })
  return (words: FromHost) => tell(words)
}
