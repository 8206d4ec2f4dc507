/** The day in a few sentences, written by the assistant or put together by the service. */
import { isObj } from '../../../../core/tools/readers'
import { trimmed } from '../../../../core/tools/shapes'

export interface Digest {
  readonly available: boolean
  readonly aiText: boolean
  readonly text: string
}

export function parseDigest(value: unknown): Digest | null {
  if (!isObj(value) || value.state === 'hidden') return null
  const summary = trimmed(value.summary_text)
  const byAi = value.text_source === 'ai'
  const available =
    value.available === true && summary !== '' && (byAi || value.text_source === 'program')
  return Object.freeze({ available, aiText: available && byAi, text: available ? summary : '' })
}
