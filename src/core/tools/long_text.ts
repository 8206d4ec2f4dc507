const MOST_SHOWN = 20_000

/** What a screen shows of a text that anybody may have written: drawing all of a very long one would freeze the window. */
export const shownText = (text: string) =>
  text.length <= MOST_SHOWN
    ? text
    : `${text.slice(0, MOST_SHOWN)}……（太长了，只显示前 ${MOST_SHOWN} 个字）`
