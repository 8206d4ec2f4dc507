import type { Page } from 'playwright-core'
import { HEAR, TELL, pack, unpack } from './page_channel'
import type { FromHost, FromPage } from './page_channel'

/**
 * The line between host and page. It uses Chromium's protocol as it is: a request of the real shell
 * takes a fraction of a millisecond, and pages ask for a dozen things before they show any.
 */
export async function openLine(
  page: Page,
  onWords: (words: FromPage, answer: (words: FromHost) => void) => void,
) {
  const devtools = await page.context().newCDPSession(page)
  /** Without a context it reaches the document that is there now, if that one listens. */
  async function tell(words: FromHost, contextId?: number) {
    const expression = `globalThis.${HEAR}?.(${JSON.stringify(pack(words))})`
    // A page can be gone before the words reach it.
    await devtools.send('Runtime.evaluate', { expression, contextId }).catch(() => null)
  }
  devtools.on('Runtime.bindingCalled', ({ payload, executionContextId }) => {
    onWords(unpack(payload) as FromPage, (words) => void tell(words, executionContextId))
  })
  await devtools.send('Runtime.enable')
  await devtools.send('Runtime.addBinding', { name: TELL })
  return (words: FromHost) => tell(words)
}
