/** What went wrong, in a form that can be logged. */
export const errText = (error: unknown): string =>
  error instanceof Error ? error.message : String(error)
