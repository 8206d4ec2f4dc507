/** Splits inline text of an answer into figures, bold text and references to sources. */

export interface InlinePart {
  /** 'unverified' marks the figure before it and has no text. */
  readonly kind: 'text' | 'strong' | 'cite' | 'num' | 'unverified'
  readonly text: string
}

const UNITS = '%|％|万元|元|万|单|件|个|次|笔|倍|天'

/** Links and dates are matched as a whole, so that their digits don't become figures. */
const PART = new RegExp(
  [
    '(?<unverified>[（(]未核实[）)])',
    String.raw`\*\*(?<strong>[^*\n]+)\*\*`,
    String.raw`\[[^\]\n]{1,200}\]\(https?://[^\s)]+\)`,
    String.raw`(?<cite>\[(?:[A-Z]-\d{2,6}|K-[A-Z\d][A-Z\d-]{0,15})\])`,
    String.raw`\d{4}-\d{2}-\d{2}`,
    String.raw`(?<num>(?<![A-Za-z\d_.])(?:\d{1,3}(?:,\d{3})+(?!\d)|\d+)(?:\.\d+)?(?: ?(?:${UNITS}))?)`,
  ].join('|'),
  'g',
)

const KINDS = ['unverified', 'strong', 'cite', 'num'] as const

export function inlineParts(text: string): readonly InlinePart[] {
  const parts: InlinePart[] = []
  let plain = 0
  const addText = (end: number) => {
    if (end > plain) parts.push({ kind: 'text', text: text.slice(plain, end) })
  }
  for (const { 0: all, index, groups = {} } of text.matchAll(PART)) {
    const kind = KINDS.find((name) => groups[name] !== undefined)
    if (!kind) continue
    addText(index)
    parts.push({ kind, text: kind === 'unverified' ? '' : (groups[kind] ?? '') })
    plain = index + all.length
  }
  addText(text.length)
  return parts
}

export const plainText = (parts: readonly InlinePart[]) => parts.map(({ text }) => text).join('')

const EVIDENCE = /^\[(E-[A-Z\d][A-Z\d-]{1,15})\]$/

/** The source ID in a reference such as "[E-1024]"; null for references that can't be opened. */
export const evidenceRefOf = (cite: string): string | null => EVIDENCE.exec(cite)?.[1] ?? null
