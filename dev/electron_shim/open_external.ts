import type { Shell } from 'electron'
import { openTab } from './browser'
import { openLaunchAddress } from './drawing_app'
import type { PartOf } from './real'

/** Windows can't open longer addresses. */
const LONGEST_ADDRESS = 2081

/**
 * Opens links in the Chromium that also runs the client's windows, instead of the user's default
 * browser. `pixora:` addresses start the drawing application.
 */
export const shell = {
  async openExternal(url: string) {
    if (url.length > LONGEST_ADDRESS) throw new Error('Failed to open: the address is too long')
    if (url.startsWith('pixora:')) return openLaunchAddress(url)
    const tab = await openTab()
    // If the page fails to load, the browser shows the error, not the client.
    tab.goto(url).catch(() => null)
  },
} satisfies PartOf<Shell>
