const MOST_SHOWN = 20_000

/** Signs that are drawn narrower beside each other, such as "。" and "（". */
const LONG_ROW = /[\u3001-\u301f\uff01-\uff65\u2018-\u201d]{100}/g

/**
 * Each line that ends within a row of such signs has the whole row measured anew, and a very long one
 * would freeze the window. A joiner, which nobody sees, ends the row.
 */
export const withShortRows = (text: string) => text.replace(LONG_ROW, '$&\u2060')

/** What a screen shows of a text that anybody may have written: drawing all of a very long one would freeze the window. */
export const displayText = (text: string) =>
  withShortRows(
    text.length <= MOST_SHOWN
      ? text
      : `${text.slice(0, MOST_SHOWN)}……（太长了，只显示前 ${MOST_SHOWN} 个字）`,
  )
