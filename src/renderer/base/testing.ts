/** For tests only: what a request to the service may come back with. */
import type { ApiResult } from '../../shared/records'

export const answered = (data: unknown = null): ApiResult => ({
  ok: true,
  status: 200,
  data,
  error: null,
  noAudioReason: null,
})

export const refused = (status: number, error: string | null = null): ApiResult => ({
  ok: false,
  status,
  data: null,
  error,
  noAudioReason: null,
})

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
