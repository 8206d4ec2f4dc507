export type FilterValue = string | number

export interface FilterOption {
  readonly value: FilterValue
  readonly label: string
}

interface Named {
  readonly key: string
  /** The filter's name, for screen readers. A `choice` in a select box shows it instead of 全部. */
  readonly label: string
}

interface WithOptions extends Named {
  /** The first option of a `choice` must be the one that matches all rows, such as 全部. */
  readonly options: readonly FilterOption[]
}

interface WithHint extends Named {
  /** The placeholder of the empty field. */
  readonly hint: string
}

/**
 * A filter of a list. `choice` shows its options side by side if there is enough space, `select`
 * always shows a select box.
 */
export type FilterField =
  | (WithOptions & { readonly kind: 'choice' })
  | (WithOptions & { readonly kind: 'select' })
  | (WithHint & { readonly kind: 'search' })
  | (WithHint & { readonly kind: 'day' })

/** A `choice` with more options is always a select box. */
export const MAX_SIDE_BY_SIDE = 5
/** A select box with more options can be searched by typing. */
export const MAX_WITHOUT_SEARCH = 10
const GAP = 8
/** The width of a select box without its text, in pixels. */
const BOX_EDGES = 46
/** The width of an option of a `choice` without its text, in pixels. */
const CHOICE_EDGES = 22
const SEARCH_WIDTH = 120
const RESET_WIDTH = 42
const DAY_WIDTH = 152

/** The width of a Chinese character in pixels. Other characters are about half as wide. */
const EM = 13
const textWidth = (text: string) =>
  [...text].reduce((sum, character) => sum + (character > '\u2000' ? EM : EM * 0.58), 0)

/** The width of a select box for the option `chosen`, or else for its longest text. */
export function boxWidth({ label, options }: WithOptions, chosen?: FilterValue): number {
  const chosenOption = options.find(({ value }) => value === chosen)
  const texts = chosenOption
    ? [chosenOption.label]
    : [label, ...options.map((option) => option.label)]
  return BOX_EDGES + Math.min(8 * EM, Math.max(...texts.map(textWidth)))
}

function widthOf(field: FilterField): number {
  if (field.kind === 'search') return SEARCH_WIDTH
  if (field.kind === 'day') return DAY_WIDTH
  if (field.kind === 'select' || field.options.length > MAX_SIDE_BY_SIDE) return boxWidth(field)
  return field.options.reduce((sum, { label }) => sum + textWidth(label) + CHOICE_EDGES, 4)
}

/**
 * Whether all filters fit into `width` pixels with the options of each choice side by side.
 * Otherwise the choices become select boxes.
 */
export const fitOnOneLine = (fields: readonly FilterField[], width: number) =>
  fields.reduce((sum, field) => sum + widthOf(field) + GAP, RESET_WIDTH) <= width
