/** For tests only. */
/** Notes each toast as its kind, a colon and its text. */
export function notedToasts() {
  const noted: string[] = []
  const note = (kind: string) => (text: unknown) => void noted.push(`${kind}: ${String(text)}`)
  const toast = Object.assign((text: unknown, kind = 'info') => note(kind)(text), {
    info: note('info'),
    success: note('success'),
    warning: note('warning'),
    error: note('error'),
  })
  return { noted, toast }
}
