/*
 * Moves, minimises, restores and closes a browser window through a DevTools session. The window's
 * id and edges are read once, when the frame is created, and the returned functions share them.
 */
import type { Rectangle } from 'electron'
import type { Page } from 'playwright-core'

/** Controls the window that Chromium draws around a page. */
export async function frameOf(page: Page) {
  const devtools = await page.context().newCDPSession(page)
  const { windowId } = await devtools.send('Browser.getWindowForTarget')
  const change = (bounds: object) => devtools.send('Browser.setWindowBounds', { windowId, bounds })
  /** The space that the title bar and the borders add to the page. */
  const edges = await page.evaluate(() => ({
    width: outerWidth - innerWidth,
    height: outerHeight - innerHeight,
  }))

  return Object.freeze({
    edges,
    place: ({ x, y, width, height }: Rectangle) => change({ left: x, top: y, width, height }),
    minimise: () => change({ windowState: 'minimized' }),
    async restore() {
      // The state is asked for afresh, as the user may have changed it. Setting a maximised window
      // to `normal` would shrink it, so only a minimised one is changed.
      const { bounds } = await devtools.send('Browser.getWindowForTarget')
      if (bounds.windowState === 'minimized') await change({ windowState: 'normal' })
    },
    raise: () => page.bringToFront(),
    retitle: (title: string) => page.evaluate((wanted) => void (document.title = wanted), title),
    close: () => page.close(),
  })
}

export type Frame = Awaited<ReturnType<typeof frameOf>>
