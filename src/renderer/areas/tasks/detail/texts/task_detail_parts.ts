/** Splits the detail text of a task, which consists of labelled lines such as 判断：库存不足. */

export interface DetailParts {
  /** The line 看到. */
  readonly saw: string
  /** The line 判断. */
  readonly judge: string
  /** The lines 怎么做 and 步骤. */
  readonly steps: readonly string[]
  /** The line 回头看. */
  readonly verify: string
  /** The lines without a label. */
  readonly other: readonly string[]
}

const LABELLED =
  /^(?:AI\s?)?(看到|判断|怎么做|步骤|回头看|预期|不做的话|不做|假期)\s*[：:]\s*(.*)$/s
const NUMBER = String.raw`\s*\d+\s*[.、．)）](?!\d)\s*`
const NUMBERED = new RegExp(`^${NUMBER}`)
/** The semicolon before the next numbered step. Other semicolons belong to the text of a step. */
const NEXT_NUMBER = new RegExp(`；(?=${NUMBER})`)

const stepsIn = (value: string): string[] =>
  value
    .split(NUMBERED.test(value) ? NEXT_NUMBER : '；')
    .map((step) => step.replace(NUMBERED, '').trim())
    .filter(Boolean)

export function detailParts(detail: string): DetailParts {
  const parts = { saw: '', judge: '', steps: [] as string[], verify: '', other: [] as string[] }
  for (const line of detail.split('\n').map((each) => each.trim())) {
    const [, label, rest = ''] = LABELLED.exec(line) ?? []
    const value = rest.trim()
    if (line !== '' && label === undefined) parts.other.push(line)
    if (label === '看到') parts.saw = value || parts.saw
    if (label === '判断') parts.judge = value || parts.judge
    if (label === '回头看') parts.verify = value || parts.verify
    if (label === '怎么做' || label === '步骤') parts.steps.push(...stepsIn(value))
  }
  return Object.freeze(parts)
}
