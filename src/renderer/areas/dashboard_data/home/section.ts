/** Reads the sections of a home page response. A malformed section doesn't affect the others. */
import { isObj, str } from '../../../../core/tools/readers'
import { text } from '../../../../core/tools/shapes'
import type { Reader } from '../../../../core/tools/shapes'

const STATES = ['ok', 'stale', 'unavailable', 'hidden'] as const

export interface HomeSection<Data = unknown> {
  readonly state: (typeof STATES)[number]
  readonly asOf: string | null
  readonly lastSuccessAt: string | null
  readonly message: string
  /** Null if the section is empty or can't be shown. */
  readonly data: Data | null
}

const NOTHING = { asOf: null, lastSuccessAt: null, data: null }
const HIDDEN = Object.freeze({ ...NOTHING, state: 'hidden', message: '' } as const)
const BROKEN = Object.freeze({
  ...NOTHING,
  state: 'unavailable',
  message: '这部分数据格式不对，稍后重试',
} as const)

export function parseSection<Data>(value: unknown, read: Reader<Data | null>): HomeSection<Data> {
  const state = isObj(value) ? STATES.find((each) => each === value.state) : undefined
  if (!isObj(value) || state === undefined) return BROKEN
  const { as_of, last_success_at, message, data = null } = value
  const section = {
    state,
    asOf: str(as_of),
    lastSuccessAt: str(last_success_at),
    message: text(message),
    data: null,
  }
  if (state === 'hidden' || (state === 'ok' && value.data === null)) return Object.freeze(section)
  if (state === 'unavailable' || data === null)
    return Object.freeze({ ...section, state: 'unavailable' })
  const known = read(data)
  return Object.freeze(
    known === null
      ? { ...section, state: BROKEN.state, message: BROKEN.message }
      : { ...section, data: known },
  )
}

/** A required section. Null if it is missing, which makes the whole response invalid. */
export const section =
  <Data>(read: Reader<Data | null>): Reader<HomeSection<Data> | null> =>
  (value) =>
    value === undefined ? null : parseSection(value, read)

/** An optional section. Its state is `hidden` if it is missing. */
export const optional =
  <Data>(read: Reader<Data | null>): Reader<HomeSection<Data>> =>
  (value) =>
    value === undefined ? HIDDEN : parseSection(value, read)
