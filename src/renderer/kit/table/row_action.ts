/** An action for a row, shown as a button or as a menu entry. */
export interface RowAction {
  readonly key: string
  readonly label: string
  /** Disables the action and is shown as its tooltip. */
  readonly disabledReason?: string | null | undefined
  /** True if the action only opens or copies something. It stays enabled in read-only views. */
  readonly opens?: boolean
  /**
   * Runs the action. If it returns a promise, the button is busy until that settles. An action that
   * opens a dialog should return none, as the dialog shows its own progress and restores the focus.
   */
  readonly run?: () => unknown
  /** The entries of a menu that the button opens instead of calling `run`. */
  readonly choices?: readonly RowAction[]
}

/** Keeps the first `maxButtons` actions as buttons and moves the rest into the menu 更多. */
export const foldActions = (
  actions: readonly RowAction[],
  maxButtons: number,
): readonly RowAction[] =>
  actions.length <= maxButtons
    ? actions
    : [
        ...actions.slice(0, maxButtons),
        { key: 'more', label: '更多', choices: actions.slice(maxButtons) },
      ]
