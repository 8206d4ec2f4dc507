/*
 * Stores, for each viewer, which channels are on for every group of reminders, whether the group
 * is muted, and whether urgent reminders are read aloud. The routes change the viewer's rows in
 * place, and `alertsOf` reads the same rows to work out how one reminder alerts that viewer, so a
 * change applies to the next response. Required groups are guarded twice: the routes refuse to
 * silence them, and `alertsOf` ignores such a setting.
 */
import { lookup } from '../../../../src/core/tools/readers'
import { createPerViewer } from '../../calls'
import type { Call, Viewer } from '../../calls'
import { Refusal } from '../../router'
import type { Routes } from '../../router'

/** Groups of reminders, in the order of the settings. */
export const GROUPS: Readonly<Record<string, string>> = {
  work: '日常工作',
  order: '订单',
  promo: '推广',
  product: '商品',
  aftersale: '售后',
  finance: '财务',
  ai: 'AI',
  system: '系统通知',
}

/**
 * These names are both the fields of `Row` and the keys accepted in the request body.
 */
const CHANNELS = ['popup', 'qq', 'voice'] as const

interface Row {
  readonly group: string
  /** Set by an administrator: these reminders can't be muted. */
  readonly required: boolean
  /**
   * Kept apart from the channels, so muting a group leaves their settings as they were.
   */
  mute: boolean
  popup: boolean
  qq: boolean
  voice: boolean
}

/**
 * A function rather than a constant, because the routes change the rows: each viewer and each
 * reset needs fresh objects.
 */
const defaultPreferences = () => ({
  urgentVoice: true,
  rows: Object.keys(GROUPS).map((group): Row => ({
    group,
    required: group === 'finance',
    mute: false,
    popup: group !== 'ai',
    qq: group === 'order' || group === 'finance',
    voice: group !== 'ai' && group !== 'system',
  })),
})

/**
 * Accepts real booleans only; strings such as "true" and missing values are refused.
 */
const flag = (value: unknown) => {
  if (typeof value !== 'boolean') throw new Refusal(422, '开关只能是开或关')
  return value
}

/** The channels on which each group of reminders reaches a person. */
export function createPreferences() {
  // The wrapper object lets `reset` replace all settings with one assignment.
  const stores = createPerViewer(() => ({ current: defaultPreferences() }))

  function rowOf(viewer: Viewer, group: string) {
    const row = stores(viewer).current.rows.find((each) => each.group === group)
    if (!row) throw new Refusal(404, '没有这个分类')
    return row
  }

  const routes: Routes<Call> = {
    'GET /api/hub/preferences/channels': ({ viewer }) => {
      const { rows, urgentVoice } = stores(viewer).current
      // Popup and QQ are fixed for urgent reminders; the voice is their one adjustable channel.
      return { items: rows, urgent: { popup: true, qq: true, voice: urgentVoice } }
    },

    'PUT /api/hub/preferences/channels/:group': ({ viewer, body }, group = '') => {
      const row = rowOf(viewer, group)
      for (const channel of CHANNELS) {
        // A channel that the request omits keeps its value, unless the request ends a mute.
        if (!(channel in body)) continue
        const on = flag(body[channel])
        // Voice is exempt, so a required group can still stop being read aloud.
        if (!on && row.required && channel !== 'voice') throw new Refusal(409, '必达的提醒不能关')
        row[channel] = on
        // Enabling one channel of a muted group ends the mute, but disables the other channels.
        if (on && row.mute) {
          // For a muted `order` group, the body `{ popup: true }` leaves popup on and both QQ and
          // voice off. Clearing `mute` first means that this happens once, however many channels
          // the request enables.
          row.mute = false
          for (const other of CHANNELS) if (!(other in body)) row[other] = false
        }
      }
      return row
    },

    'PUT /api/hub/preferences/groups/:group': ({ viewer, body }, group = '') => {
      const row = rowOf(viewer, group)
      if (row.required && body.mute === true) throw new Refusal(409, '必达的提醒不能免打扰')
      row.mute = flag(body.mute)
      return { group, mute: row.mute }
    },

    'PUT /api/hub/preferences/urgent': ({ viewer, body }) => {
      stores(viewer).current.urgentVoice = flag(body.voice)
      return { voice: body.voice }
    },
  }

  return Object.freeze({
    routes,

    // Also restores `urgentVoice`, and ends every mute.
    reset: (viewer: Viewer) => void (stores(viewer).current = defaultPreferences()),

    /** Whether a reminder is muted, may open the popup and is read aloud automatically. */
    alertsOf(viewer: Viewer, group: string, level: string) {
      const { rows, urgentVoice } = stores(viewer).current
      // Urgent reminders bypass the rows, so neither a mute nor a disabled popup holds them back.
      if (level === 'urgent') return { muted: false, popup: true, voice_auto: urgentVoice }
      // An unknown group has no row. The comparisons below then give an unmuted reminder with
      // popup and voice on.
      const row = rows.find((each) => each.group === group)
      return {
        muted: row?.mute === true && !row.required,
        popup: row?.popup !== false || row.required,
        voice_auto: row?.voice !== false,
      }
    },
  })
}

export type Preferences = ReturnType<typeof createPreferences>

export const groupLabel = (group: string) => lookup(GROUPS, group) ?? null
