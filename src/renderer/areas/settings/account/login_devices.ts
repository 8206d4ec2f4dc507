/*
 * Turns the service's list of logins into table rows and into the sheet for export.
 * `parseSessions` checks the raw data, `deviceRows` adds texts and a state and sorts, and
 * `deviceSheet` picks its columns from those rows, so the file keeps their texts and order.
 */
import { compareTexts } from '../../../../core/tools/collation'
import { formatTime, instantOf } from '../../../../core/tools/days'
import { nonBlank, isObj, num, readable, str } from '../../../../core/tools/readers'

/**
 * The order counts: `rank` sorts by the index in this list, from 0 for the current device to 3 for
 * one that has logged out.
 */
const DEVICE_STATES = ['当前设备', '有效', '已过期', '已退出'] as const

/** One login of the user on a device. */
export interface LoginSession {
  readonly id: number
  readonly kindLabel: string
  readonly device: string
  readonly createdAt: string | null
  readonly expiresAt: string | null
  readonly active: boolean
  readonly current: boolean
}

export interface DeviceRow extends LoginSession {
  readonly created: string
  readonly expires: string
  readonly state: (typeof DEVICE_STATES)[number]
}

/**
 * An entry without a usable id becomes null. The two flags need a real `true`, so a 1 or a text
 * reads as false.
 */
function sessionOf(raw: unknown): LoginSession | null {
  const id = isObj(raw) ? num(raw.id) : null
  if (!isObj(raw) || id === null) return null
  return {
    id,
    kindLabel: nonBlank(raw.kind_label) ?? '登录方式暂时没有',
    device: nonBlank(raw.device_label) ?? '未知设备',
    createdAt: str(raw.created_at),
    expiresAt: str(raw.expires_at),
    active: raw.active === true,
    current: raw.current === true,
  }
}

/** Null for a malformed response. */
export function parseSessions(data: unknown) {
  if (!isObj(data)) return null
  // An empty list is truthy and passes as a valid result without sessions; null is handed on.
  const sessions = readable(data.items, sessionOf)
  return sessions && { sessions, note: nonBlank(data.note) ?? '' }
}

/**
 * The current device wins even over a past expiry, and expiry wins over `active`. An end equal to
 * `now` already counts as expired.
 */
function stateOf({ current, expiresAt, active }: LoginSession, now: number): DeviceRow['state'] {
  if (current) return '当前设备'
  const end = instantOf(expiresAt)
  if (end !== null && end <= now) return '已过期'
  return active ? '有效' : '已退出'
}

const timeText = (value: string | null, length: number) =>
  value === null ? '暂时没有' : formatTime(value).slice(0, length)

const rank = ({ state }: DeviceRow) => DEVICE_STATES.indexOf(state)

/** The rows of the table, by state in the order of `DEVICE_STATES`, then newest first. */
export const deviceRows = (sessions: readonly LoginSession[], now: number): DeviceRow[] =>
  sessions
    .map((session) => ({
      ...session,
      created: timeText(session.createdAt, 16),
      expires: timeText(session.expiresAt, 10),
      state: stateOf(session, now),
    }))
    .sort((a, b) => rank(a) - rank(b) || compareTexts(b.createdAt ?? '', a.createdAt ?? ''))

/** The rows of the exported file, with a header. */
export const deviceSheet = (rows: readonly DeviceRow[]): string[][] => [
  ['设备', '登录方式', '登录时间', '有效期到', '状态'],
  ...rows.map((row) => [row.device, row.kindLabel, row.created, row.expires, row.state]),
]
