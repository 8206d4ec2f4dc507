/**
 * Clicks at a position instead of on an element. Playwright's own clicks follow a moving control. A
 * person aims first, and hits whatever is at that position by then.
 */
import type { Locator, Page } from 'playwright-core'

export interface Spot {
  readonly x: number
  readonly y: number
}

/** How long the mouse button is held down. */
const DOWN_MS = 40
/** The pause between the clicks of a double click. */
const PAUSE_MS = 220

/** Waits until a control has stopped moving, and returns its centre. Doesn't move the mouse. */
export async function aim(control: Locator): Promise<Spot> {
  try {
    await control.scrollIntoViewIfNeeded()
    await (await control.elementHandle())?.waitForElementState('stable')
  } catch (error) {
    // The page has replaced the element: aim at the new one.
    if (String(error).includes('not attached')) return aim(control)
    throw error
  }
  const box = await control.boundingBox()
  if (box === null) throw new Error(`no control to aim at: ${String(control)}`)
  return { x: box.x + box.width / 2, y: box.y + box.height / 2 }
}

/** Clicks a control that closes its window. Ignores Playwright's error about the closed window. */
export const clickToClose = (control: Locator) =>
  control.click().catch((error: unknown) => {
    if (!String(error).includes('has been closed')) throw error
  })

const spotOf = (at: Locator | Spot) => ('x' in at ? Promise.resolve(at) : aim(at))

export function mouseOn(page: Page) {
  const { mouse } = page

  async function moveTo(at: Locator | Spot) {
    const { x, y } = await spotOf(at)
    await mouse.move(x, y, { steps: 4 })
  }

  async function clickHere(times = 1) {
    const sent: Promise<void>[] = []
    for (let clickCount = 1; clickCount <= times; clickCount += 1) {
      if (clickCount > 1) await page.waitForTimeout(PAUSE_MS)
      // Awaited only at the end, so that a busy page doesn't delay the next event.
      sent.push(mouse.down({ clickCount }))
      await page.waitForTimeout(DOWN_MS)
      sent.push(mouse.up({ clickCount }))
    }
    await Promise.all(sent)
  }

  return Object.freeze({
    moveTo,
    /** Clicks at the current position. */
    clickHere,
    async click(at: Locator | Spot, times = 1) {
      await moveTo(at)
      await clickHere(times)
    },
    /** Moves the mouse to a corner without controls. */
    moveAway: () => mouse.move(1, 1, { steps: 4 }),
  })
}
