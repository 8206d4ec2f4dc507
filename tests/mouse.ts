/**
 * A hand on the mouse. Playwright's own clicks look for a control again once the mouse is there; a
 * hand aims first, and then presses whatever lies at that place by now.
 */
import type { Locator, Page } from 'playwright-core'

export interface Spot {
  readonly x: number
  readonly y: number
}

/** How long a finger stays down, and how soon it comes back when somebody presses twice. */
const DOWN_MS = 40
const AGAIN_MS = 220

/** The centre of a control, once it has stopped moving. The mouse stays where it is. */
export async function aim(control: Locator): Promise<Spot> {
  try {
    await control.scrollIntoViewIfNeeded()
    await (await control.elementHandle())?.waitForElementState('stable')
  } catch (error) {
    // The page has rendered the control again meanwhile.
    if (String(error).includes('not attached')) return aim(control)
    throw error
  }
  const box = await control.boundingBox()
  if (box === null) throw new Error(`no control to aim at: ${String(control)}`)
  return { x: box.x + box.width / 2, y: box.y + box.height / 2 }
}

/** Presses what closes its window, which may be gone before it has told of the press. */
export const pressLast = (control: Locator) =>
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

  async function pressHere(times = 1) {
    const taken: Promise<void>[] = []
    for (let clickCount = 1; clickCount <= times; clickCount += 1) {
      if (clickCount > 1) await page.waitForTimeout(AGAIN_MS)
      // A page that is slow to take a press keeps no finger back.
      taken.push(mouse.down({ clickCount }))
      await page.waitForTimeout(DOWN_MS)
      taken.push(mouse.up({ clickCount }))
    }
    await Promise.all(taken)
  }

  return Object.freeze({
    moveTo,
    /** Presses where the mouse is, whatever has come there. */
    pressHere,
    async press(at: Locator | Spot, times = 1) {
      await moveTo(at)
      await pressHere(times)
    },
    /** To a corner where nothing can be pressed. */
    moveAway: () => mouse.move(1, 1, { steps: 4 }),
  })
}
