/** Something that can be done with a row, as a button or as an entry of a menu. */
export interface RowAction {
  readonly key: string
  readonly label: string
  /** Why it can't be done now. */
  readonly disabledReason?: string | null | undefined
  /** It only opens or copies something, so it stays on for those who may only look. */
  readonly opens?: boolean
  /**
   * The button is busy until a promise that this gives is settled. What asks a question gives none:
   * the question says how far it is, and hands the keys back.
   */
  readonly run?: () => unknown
  /** A menu of its own, in place of `run`. */
  readonly choices?: readonly RowAction[]
}

/** The first few actions as buttons, the others behind the last one. */
export const foldActions = (
  actions: readonly RowAction[],
  inSight: number,
): readonly RowAction[] =>
  actions.length <= inSight
    ? actions
    : [
        ...actions.slice(0, inSight),
        { key: 'more', label: '更多', choices: actions.slice(inSight) },
      ]
