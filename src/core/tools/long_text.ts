const MOST_SHOWN = 20_000

/**
 * A run of Chinese punctuation marks, such as "。" and "（". They are drawn narrower beside each
 * other.
 */
const LONG_ROW = /[\u3001-\u301f\uff01-\uff65\u2018-\u201d]{100}/g

/**
 * Breaks up long runs of punctuation with an invisible character (word joiner). The browser
 * measures a whole run again for each line that ends in it, so a very long run would freeze the
 * window.
 */
export const withShortRows = (text: string) => text.replace(LONG_ROW, '$&\u2060')

/** Cuts a text of unknown length for display: drawing a very long one would freeze the window. */
export const displayText = (text: string) =>
  withShortRows(
    text.length <= MOST_SHOWN
      ? text
      : `${text.slice(0, MOST_SHOWN)}……（太长了，只显示前 ${MOST_SHOWN} 个字）`,
  )
