export interface Choice {
  readonly value: string
  readonly label: string
}

/** Makes select options from `code: name` pairs, in the same order. */
export const choices = (table: Readonly<Record<string, string>>): readonly Choice[] =>
  Object.freeze(Object.entries(table).map(([value, label]) => Object.freeze({ value, label })))

export const isChoice = (list: readonly Choice[], code: string) =>
  list.some(({ value }) => value === code)

/** Returns the label of a code, or the code itself if it is unknown. */
export const nameOf = (list: readonly Choice[], code: string): string =>
  list.find(({ value }) => value === code)?.label ?? code
