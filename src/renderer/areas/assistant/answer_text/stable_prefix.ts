/**
 * The last line of a text that still grows, up to where it is certain how it will look: a table's
 * row, a bare marker and markup that isn't closed wait, or they would jump from one look to another.
 */

/** A row, a fence, a few characters that may be a marker; a bold beginning may become a heading. */
const WAITS =
  /^\s*(?:\||```|.{0,3}$|(?:#+|\d\d[.、)）])\s*$|【[^】]*】?\s*$|\*\*[^*]{0,60}\*{0,2}[:：]?\s*$)/
/** The same behind the end of a sentence, where such a block may hang. */
const HANGS = /(?<=[。！？；：])\s*(?:[#*•·-]+|\d{1,2}\.?|\|[^|]*)\s*$/
const OPEN_LINK = /\[[^\]\n]{0,60}(?:\](?:\([^\s)]*)?)?$/
const OPEN_MARK = /(?:(?<!\*)\*|`{1,2}|[（(]未?核?实?)$/

/** Where bold words begin that aren't closed; the end when there are none. */
function openBold(line: string) {
  const at = line.replace(/\*\*[^*]+\*\*/g, (bold) => ' '.repeat(bold.length)).indexOf('**')
  return at < 0 || line.length - at > 60 ? line.length : at
}

export function stablePrefix(line: string): string {
  if (WAITS.test(line)) return ''
  return line
    .slice(0, openBold(line))
    .replace(HANGS, '')
    .replace(OPEN_LINK, '')
    .replace(OPEN_MARK, '')
}
