export type FilterValue = string | number

export interface FilterOption {
  readonly value: FilterValue
  readonly label: string
}

interface Named {
  readonly key: string
  /** What it goes by, for screen readers. */
  readonly label: string
}

/** The first option is the one that leaves all rows in. */
interface WithOptions extends Named {
  readonly options: readonly FilterOption[]
}

interface WithHint extends Named {
  /** Stands in the field while it is empty. */
  readonly hint: string
}

/** One way to narrow down a list. */
export type FilterField =
  | (WithOptions & { readonly kind: 'choice' })
  | (WithOptions & { readonly kind: 'select' })
  | (WithHint & { readonly kind: 'search' })
  | (WithHint & { readonly kind: 'day' })

/** More choices than this don't stand beside each other. */
export const MOST_IN_SIGHT = 5
/** Longer lists can be searched by typing. */
export const MOST_READ_OVER = 10
const GAP = 8
const BOX_EDGES = 46
const CHOICE_EDGES = 22
const SEARCH_WIDTH = 120
const RESET_WIDTH = 42
const DAY_WIDTH = 152

/** Chinese characters are as wide as they are high, others about half of that. */
const EM = 13
const textWidth = (text: string) =>
  [...text].reduce((sum, character) => sum + (character > '\u2000' ? EM : EM * 0.58), 0)

/** Wide enough for what is chosen, else for the longest option, up to a limit: names can be long. */
export function boxWidth({ label, options }: WithOptions, chosen?: FilterValue): number {
  const inSight = options.find(({ value }) => value === chosen)
  const texts = inSight ? [inSight.label] : [label, ...options.map((option) => option.label)]
  return BOX_EDGES + Math.min(8 * EM, Math.max(...texts.map(textWidth)))
}

function widthOf(field: FilterField): number {
  if (field.kind === 'search') return SEARCH_WIDTH
  if (field.kind === 'day') return DAY_WIDTH
  if (field.kind === 'select' || field.options.length > MOST_IN_SIGHT) return boxWidth(field)
  return field.options.reduce((sum, { label }) => sum + textWidth(label) + CHOICE_EDGES, 4)
}

/** Choices are all in sight while everything fits into one line; otherwise they fold into boxes. */
export const unfolds = (fields: readonly FilterField[], room: number) =>
  fields.reduce((sum, field) => sum + widthOf(field) + GAP, RESET_WIDTH) <= room
