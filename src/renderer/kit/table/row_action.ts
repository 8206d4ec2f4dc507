/** An action for a row, shown as a button or as a menu entry. */
export interface RowAction {
  readonly key: string
  readonly label: string
  /** Disables the action and is shown as its tooltip. */
  readonly disabledReason?: string | null | undefined
  /**
   * True if the action only opens or copies something. Such an action stays enabled while the user
   * views the client as somebody else.
   */
  readonly opens?: boolean
  /**
   * Runs the action. If `run` returns a promise, the button is busy until the promise settles. To
   * open a dialog, return no promise: the dialog shows its own progress and restores the focus.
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
