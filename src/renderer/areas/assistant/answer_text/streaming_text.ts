/** Parses the text of an answer, including its code blocks, while the text is streaming. */
import { answerBlocks } from './text_blocks'
import type { TextBlock } from './text_blocks'

export type AnswerBlock =
  TextBlock | { readonly kind: 'code'; readonly lang: string; readonly code: string }

/**
 * Matches fenced code blocks, closed or not. Backticks that are closed on the same line match, too,
 * but without any group, and are skipped.
 */
const FENCE = /```[^\n`]+```|```([^\n`]*)\n([\s\S]*?)(```|$)/g

const LINE_END = /\r?\n$/
/** The beginning of a closing fence that has only partly arrived. */
const HALF_END = /(?:\r?\n)?`{0,2}$/

interface Fence {
  readonly from: number
  readonly to: number
  readonly closed: boolean
  readonly block: AnswerBlock
}

function fencesOf(text: string): Fence[] {
  const fences: Fence[] = []
  for (const { 0: all, 1: lang = '', 2: code, 3: end, index } of text.matchAll(FENCE)) {
    if (code === undefined) continue
    fences.push({
      from: index,
      to: index + all.length,
      closed: end !== '',
      block: {
        kind: 'code',
        lang: lang.trim(),
        code: code.replace(end === '' ? HALF_END : LINE_END, ''),
      },
    })
  }
  return fences
}

export function blocksOf(text: string, growing = false): readonly AnswerBlock[] {
  const blocks: AnswerBlock[] = []
  let at = 0
  for (const { from, to, block } of fencesOf(text)) {
    blocks.push(...answerBlocks(text.slice(at, from)), block)
    at = to
  }
  return [...blocks, ...answerBlocks(text.slice(at), growing)]
}

/** The end of the part whose blocks are final: a blank line or the edge of a code block. */
function settledEnd(text: string): number {
  const fence = fencesOf(text).at(-1)
  if (fence && !fence.closed) return fence.from
  const begin = fence?.to ?? 0
  const toLastBlank = /^[\s\S]*\n\s*\n/.exec(text.slice(begin))?.[0]
  return begin + (toLastBlank?.length ?? 0)
}

/**
 * Copies a text. A slice keeps the whole original string in memory, so a long answer would be
 * stored once for every piece that arrived.
 */
const copyOf = (text: string) => ` ${text}`.slice(1)

/** How many characters are compared to see whether a text continues the previous one. */
const MARK_LENGTH = 64

/**
 * Returns a parser for a text that grows. Each call parses only what follows the last blank line
 * or code block. Earlier blocks stay the same objects, so that they aren't rendered again. The
 * returned array is reused by the next call.
 */
export function createTextReader() {
  const blocks: AnswerBlock[] = []
  const begin = { settled: 0, mark: '', blockCount: 0 }
  let known = begin
  return (text: string, growing: boolean): readonly AnswerBlock[] => {
    if (!text.startsWith(known.mark, known.settled - known.mark.length)) known = begin
    blocks.length = known.blockCount
    const rest = copyOf(text.slice(known.settled))
    const end = settledEnd(rest)
    if (end > 0) {
      blocks.push(...blocksOf(rest.slice(0, end)))
      const settled = known.settled + end
      const mark = text.slice(Math.max(0, settled - MARK_LENGTH), settled)
      known = { settled, mark, blockCount: blocks.length }
    }
    blocks.push(...blocksOf(rest.slice(end), growing))
    return blocks
  }
}
