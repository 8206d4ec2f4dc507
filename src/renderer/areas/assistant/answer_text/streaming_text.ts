/** The whole text of an answer, with its code, read anew as it grows. */
import { answerBlocks } from './text_blocks'
import type { TextBlock } from './text_blocks'

export type AnswerBlock =
  TextBlock | { readonly kind: 'code'; readonly lang: string; readonly code: string }

/** Backticks closed in their own line are no fence. A fence without an end runs to the end of the text. */
const FENCE = /```[^\n`]+```|```([^\n`]*)\n([\s\S]*?)(```|$)/g

const LINE_END = /\r?\n$/
/** The closing backticks may have arrived in part. */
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

/** Up to where the blocks stay as they are, whatever follows: a blank line or a fence's edge. */
function settledEnd(text: string): number {
  const fence = fencesOf(text).at(-1)
  if (fence && !fence.closed) return fence.from
  const begin = fence?.to ?? 0
  const toLastBlank = /^[\s\S]*\n\s*\n/.exec(text.slice(begin))?.[0]
  return begin + (toLastBlank?.length ?? 0)
}

/**
 * The same text in a place of its own. Whatever is cut out of a text keeps all of it in memory, and a
 * long answer would stay there as often as it has grown.
 */
const apart = (text: string) => ` ${text}`.slice(1)

/** That a text goes on, and isn't another one, its last settled characters tell. */
const KNOWN_BY = 64

/**
 * Reads a text again and again while it grows, each time at the cost of what is new. Only what stands
 * behind its last blank line is read anew; the blocks before it stay the same objects, so that
 * nothing draws them again. The list is the reader's own, and changes with the next reading.
 */
export function createTextReader() {
  const blocks: AnswerBlock[] = []
  const begin = { settled: 0, mark: '', kept: 0 }
  let known = begin
  return (text: string, growing: boolean): readonly AnswerBlock[] => {
    if (!text.startsWith(known.mark, known.settled - known.mark.length)) known = begin
    blocks.length = known.kept
    const rest = apart(text.slice(known.settled))
    const end = settledEnd(rest)
    if (end > 0) {
      blocks.push(...blocksOf(rest.slice(0, end)))
      const settled = known.settled + end
      const mark = text.slice(Math.max(0, settled - KNOWN_BY), settled)
      known = { settled, mark, kept: blocks.length }
    }
    blocks.push(...blocksOf(rest.slice(end), growing))
    return blocks
  }
}
