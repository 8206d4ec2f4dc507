import type { Page } from 'playwright-core'
import { RECEIVE_FROM_HOST, SEND_TO_HOST, pack, unpack } from './page_channel'
import type { FromHost, FromPage } from './page_channel'

/**
 * Opens the message channel between host and page. Uses the DevTools protocol directly for speed,
 * as pages wait for a dozen responses before they show anything.
 */
export async function connectPage(
  page: Page,
  onMessage: (message: FromPage, respond: (response: FromHost) => void) => void,
) {
  const devtools = await page.context().newCDPSession(page)
  /** Sends to the document in `contextId`, or else to the current one. */
  async function send(message: FromHost, contextId?: number) {
    const expression = `globalThis.${RECEIVE_FROM_HOST}?.(${JSON.stringify(pack(message))})`
    // The page may have closed by now.
    await devtools.send('Runtime.evaluate', { expression, contextId }).catch(() => null)
  }
  devtools.on('Runtime.bindingCalled', ({ payload, executionContextId }) => {
    onMessage(unpack(payload) as FromPage, (response) => void send(response, executionContextId))
  })
  await devtools.send('Runtime.enable')
  await devtools.send('Runtime.addBinding', { name: SEND_TO_HOST })
  return (message: FromHost) => send(message)
}
