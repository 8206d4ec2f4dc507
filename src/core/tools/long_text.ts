const MOST_SHOWN = 20_000

/**
 * 100 Chinese punctuation marks in a row, such as "。" and "（". The browser draws them narrower next
 * to each other.
 */
const LONG_RUN = /[\u3001-\u301f\uff01-\uff65\u2018-\u201d]{100}/g

/**
 * Splits long runs of punctuation with an invisible character (word joiner). The browser measures
 * the whole run again at each line break in it, so a very long run would freeze the window.
 */
export const withShortRows = (text: string) => text.replace(LONG_RUN, '$&\u2060')

/** Shortens a text for display if it is very long: drawing all of it would freeze the window. */
export const displayText = (text: string) =>
  withShortRows(
    text.length <= MOST_SHOWN
      ? text
      : `${text.slice(0, MOST_SHOWN)}……（太长了，只显示前 ${MOST_SHOWN} 个字）`,
  )
