import type { Display, Rectangle, Screen } from 'electron'
import type { Page } from 'playwright-core'
import type { PartOf } from './real'

let workArea: Rectangle | null = null

/** Reads the size of the screen from Chromium in advance, as the host needs it synchronously. */
export async function measureScreen(page: Page) {
  workArea = await page.evaluate(() => {
    const {
      availLeft = 0,
      availTop = 0,
      availWidth,
      availHeight,
    } = screen as Screen & {
      availLeft?: number
      availTop?: number
      availWidth: number
      availHeight: number
    }
    return { x: availLeft, y: availTop, width: availWidth, height: availHeight }
  })
  return workArea
}

export const screen: PartOf<Screen> & Pick<Screen, 'getPrimaryDisplay'> = {
  getPrimaryDisplay() {
    if (!workArea) throw new Error("The 'screen' module can't be used before the app is ready")
    const { width, height } = workArea
    return { workArea, workAreaSize: { width, height } } as Display
  },
  // Chromium reports only the display that its window is on.
  getAllDisplays: () => [screen.getPrimaryDisplay()],
}
