/**
 * Cuts the last line of a streaming text where its format isn't certain yet. Half a table row, a
 * lone list marker or an open link would otherwise change its look when the rest arrives.
 */

/** Lines to hide completely: table rows, code fences, and possible markers or headings. */
const HIDDEN_LINE =
  /^\s*(?:\||```|.{0,3}$|(?:#+|\d\d[.、)）])\s*$|【[^】]*】?\s*$|\*\*[^*]{0,60}\*{0,2}[:：]?\s*$)/
/** A marker or table row right after a sentence, where a block may begin without a line break. */
const MARKER_AFTER_SENTENCE = /(?<=[。！？；：])\s*(?:[#*•·-]+|\d{1,2}\.?|\|[^|]*)\s*$/
const OPEN_LINK = /\[[^\]\n]{0,60}(?:\](?:\([^\s)]*)?)?$/
const OPEN_MARK = /(?:(?<!\*)\*|`{1,2}|[（(]未?核?实?)$/

/** Index of the first unclosed "**" if it is in the last 60 characters; else the line's length. */
function openBold(line: string) {
  const at = line.replace(/\*\*[^*]+\*\*/g, (bold) => ' '.repeat(bold.length)).indexOf('**')
  return at < 0 || line.length - at > 60 ? line.length : at
}

export function stablePrefix(line: string): string {
  if (HIDDEN_LINE.test(line)) return ''
  return line
    .slice(0, openBold(line))
    .replace(MARKER_AFTER_SENTENCE, '')
    .replace(OPEN_LINK, '')
    .replace(OPEN_MARK, '')
}
