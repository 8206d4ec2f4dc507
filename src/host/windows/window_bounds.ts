import type { Rectangle } from 'electron'

export const MAIN_SIZE = Object.freeze({ width: 1440, height: 990, minWidth: 900, minHeight: 600 })
export const AI_SIZE = Object.freeze({ width: 820, height: 900, minWidth: 520, minHeight: 480 })
export const POPUP_SIZE = Object.freeze({ width: 380, height: 260 })
const POPUP_MARGIN = 12
/** Size difference in pixels to ignore, as display scaling rounds sizes. */
const TOLERANCE = 1

interface Size {
  readonly width: number
  readonly height: number
}

/** Returns the bounds of a window that is centred in the work area and no larger than the area. */
export function mainWindowBounds(area: Rectangle, size: Size = MAIN_SIZE): Rectangle {
  const width = Math.min(size.width, area.width)
  const height = Math.min(size.height, area.height)
  return Object.freeze({
    x: area.x + Math.floor((area.width - width) / 2),
    y: area.y + Math.floor((area.height - height) / 2),
    width,
    height,
  })
}

/**
 * The overlap in pixels from which a window counts as being on a screen. A maximised window also
 * covers a few pixels of the next screen.
 */
const MIN_OVERLAP = 50

/** Whether enough of a window is on one of the screens to see and move it. */
export const isOnScreen = (window: Rectangle, screens: readonly Rectangle[]) =>
  screens.some(
    ({ x, y, width, height }) =>
      Math.min(x + width, window.x + window.width) - Math.max(x, window.x) >= MIN_OVERLAP &&
      Math.min(y + height, window.y + window.height) - Math.max(y, window.y) >= MIN_OVERLAP,
  )

/** Position of a popup with this outer size, in the bottom right corner. */
export const popupCorner = (area: Rectangle, outer: Size = POPUP_SIZE) => ({
  x: area.x + area.width - outer.width - POPUP_MARGIN,
  y: area.y + area.height - outer.height - POPUP_MARGIN,
})

export const fitsPopup = (content: Size) =>
  Math.abs(content.width - POPUP_SIZE.width) <= TOLERANCE &&
  Math.abs(content.height - POPUP_SIZE.height) <= TOLERANCE
