import type { Shell } from 'electron'
import { openTab } from './browser'
import { openLaunchAddress } from './drawing_app'
import type { PartOf } from './real'

/** Windows opens no longer address. */
const LONGEST_ADDRESS = 2081

/** The person's browser is the same Chromium: an ordinary tab, without the bridge. */
export const shell = {
  async openExternal(url: string) {
    if (url.length > LONGEST_ADDRESS) throw new Error('Failed to open: the address is too long')
    if (url.startsWith('pixora:')) return openLaunchAddress(url)
    const tab = await openTab()
    // A page that doesn't answer is the browser's matter, as it would be with any other.
    tab.goto(url).catch(() => null)
  },
} satisfies PartOf<Shell>
