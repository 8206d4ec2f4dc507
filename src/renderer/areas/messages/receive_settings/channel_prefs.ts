/** The channels by which the reminders of each group reach a person: popup, QQ and voice. */
import { GROUP_LABELS, isGroupKey } from '../../../../core/message_groups'
import type { GroupKey } from '../../../../core/message_groups'
import { isObj, readable } from '../../../../core/tools/readers'

export const CHANNEL_TEXT = Object.freeze({ popup: '弹窗', qq: 'QQ', voice: '语音' })
export type Channel = keyof typeof CHANNEL_TEXT
export const CHANNEL_KEYS = Object.keys(CHANNEL_TEXT) as readonly Channel[]

export type ChannelSwitches = Readonly<Record<Channel, boolean>>

export interface ChannelRow extends ChannelSwitches {
  readonly group: GroupKey
  readonly label: string
  readonly mute: boolean
  /** Set by an administrator: popup and QQ stay on, and muting has no effect. */
  readonly required: boolean
}

export interface ChannelPrefs {
  readonly rows: readonly ChannelRow[]
  /** Whether urgent reminders are read aloud. */
  readonly urgentVoice: boolean
}

export function parseChannelRow(raw: unknown): ChannelRow | null {
  if (!isObj(raw) || !isGroupKey(raw.group)) return null
  const { group, mute, popup, qq, voice } = raw
  if (typeof mute !== 'boolean' || typeof popup !== 'boolean') return null
  if (typeof qq !== 'boolean' || typeof voice !== 'boolean') return null
  const [label, required] = [GROUP_LABELS[group], raw.required === true]
  return Object.freeze({ group, label, mute, required, popup, qq, voice })
}

export function parseChannelPrefs(data: unknown): ChannelPrefs | null {
  if (!isObj(data) || !isObj(data.urgent)) return null
  const rows = readable(data.items, parseChannelRow)
  const urgentVoice = data.urgent.voice
  if (rows === null || typeof urgentVoice !== 'boolean') return null
  return Object.freeze({ rows, urgentVoice })
}

/** Popup and QQ can't be switched off for a required group. */
export const isLocked = ({ required }: ChannelRow, channel: Channel) =>
  required && channel !== 'voice'

/** The switches in effect: muting turns all channels off, unless the group is required. */
export function effectiveSwitches(row: ChannelRow): ChannelSwitches {
  const muted = row.mute && !row.required
  return {
    popup: row.required || (!muted && row.popup),
    qq: row.required || (!muted && row.qq),
    voice: !muted && row.voice,
  }
}

/** The request body with the switches that the user has changed; null if there are none. */
export function channelBody(
  row: ChannelRow,
  edits: ChannelSwitches,
): Readonly<Partial<ChannelSwitches>> | null {
  const stored = effectiveSwitches(row)
  const changed = CHANNEL_KEYS.filter(
    (channel) => !isLocked(row, channel) && edits[channel] !== stored[channel],
  )
  return changed.length === 0
    ? null
    : Object.fromEntries(changed.map((channel) => [channel, edits[channel]]))
}
