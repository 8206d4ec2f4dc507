/** Prints a warning to the terminal, if the client was started from one. */
export const warn = (text: string) => console.warn(`[molvan] ${text}`)
