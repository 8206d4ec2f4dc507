/** Writes to the terminal of whoever started the client there. */
export const warn = (text: string) => console.warn(`[molvan] ${text}`)
