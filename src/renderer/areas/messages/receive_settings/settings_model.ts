/*
 * Holds the state of the receive settings dialog and turns what a person changes in it into
 * requests to the hub. `load` fills one shallow reactive state from two parallel requests; `flip`
 * then changes just the shown switches, while `setMute` and `readGroup` write at once. `save`
 * compares the shown values with the stored ones, sends one request per difference and takes over
 * what the responses report as stored. These three writers pass through `write`, which uses `busy`
 * to keep them from overlapping. `load` has to succeed before switches can be flipped or anything
 * saved, since both need `prefs`.
 */
import { shallowReactive } from 'vue'
import type { GroupKey } from '../../../../core/message_groups'
import { isObj, num } from '../../../../core/tools/readers'
import { createTurn } from '../../../../core/tools/turn'
import type { ApiResult } from '../../../../shared/records'
import { asReason } from '../../../base/requests/status_text'
import { samePerson } from '../../../base/same_person'
import type { ShowToast } from '../../../base/toasts'
import { readVoices, savedVoice } from '../../../base/voice/voice_api'
import type { voiceApi } from '../../../base/voice/voice_api'
import type { HubApi, HubScope } from '../shared/hub_api'
import { messageFailureText, readGroupText } from '../workspace/message_texts'
import {
  channelBody,
  effectiveSwitches,
  isLocked,
  parseChannelPrefs,
  parseChannelRow,
} from './channel_prefs'
import type { Channel, ChannelPrefs, ChannelRow, ChannelSwitches } from './channel_prefs'

type Edits = Readonly<Partial<Record<GroupKey, ChannelSwitches>>>

/**
 * Builds a new object on each call, so `load` can reset the state by assigning the result over it.
 * This also drops unsaved changes and old failure texts.
 */
const initial = () => ({
  prefs: null as ChannelPrefs | null,
  voices: [] as readonly string[],
  /** The saved voice. */
  currentVoice: '',
  /** The voice selected in the dialog. */
  selectedVoice: '',
  /** The switches as shown, including unsaved changes. */
  edits: {} as Edits,
  urgentVoice: true,
  loading: true,
  busy: false,
  sampling: false,
  failed: '',
  voiceFailed: '',
})

/** A change that hasn't been saved yet. */
interface Change {
  readonly name: string
  readonly send: () => Promise<ApiResult>
  /** Applies the stored value from the response; false if the response lacks it. */
  readonly take: (data: unknown) => boolean
}

/** Why a write has failed, for use behind a text that already reports the failure. */
const failureReason = (response: ApiResult) => asReason(messageFailureText(response))

const UNCONFIRMED = '返回不完整，保存结果未确认'

/** Reads the voices from the response, or the reason why there are none. */
function voicesIn(response: ApiResult) {
  // Returns the failure text alone. The caller assigns the result over the state, so the list and
  // both voices keep the empty values that `load` has just set.
  if (!response.ok) return { voiceFailed: messageFailureText(response) }
  const { voices, current } = readVoices(response.data)
  const voiceFailed = voices.length === 0 ? '音色清单为空，尚未配置可用音色' : ''
  // Both voices start out equal, so `voiceChange` finds nothing to save until another one is
  // selected. If the response names no current voice, both are empty and any selection counts as a
  // change.
  return { voices, currentVoice: current ?? '', selectedVoice: current ?? '', voiceFailed }
}

export interface SettingsDeps {
  readonly hub: Pick<
    HubApi,
    'channels' | 'setChannels' | 'setMute' | 'setUrgentVoice' | 'readGroup'
  >
  readonly voices: typeof voiceApi
  readonly readOnly: () => boolean
  /**
   * The company and shop in which a group is marked as read; null for a person without a company.
   */
  readonly scope: () => HubScope | null
  readonly toast: ShowToast
  /** Called after 保存 has saved changes, and after 本类全部已读 has succeeded. */
  readonly changed: () => void
  readonly close: () => void
  readonly hearSample: (voice: string) => Promise<void>
  readonly who?: () => unknown
}

/** The model of the receive settings dialog. Each opening creates a new one. */
export function createReceiveSettings(deps: SettingsDeps) {
  const { hub, toast } = deps
  const state = shallowReactive(initial())

  const rowOf = (group: GroupKey) => state.prefs?.rows.find((row) => row.group === group)

  /** Replaces a group's settings with the stored ones; its unsaved changes are discarded. */
  function takeRow(row: ChannelRow) {
    if (!state.prefs) return
    // The state is shallowly reactive, so a change inside `rows` or `edits` would not update the
    // dialog. New objects are assigned to the top-level fields instead.
    const rows = state.prefs.rows.map((old) => (old.group === row.group ? row : old))
    state.prefs = { ...state.prefs, rows }
    state.edits = { ...state.edits, [row.group]: effectiveSwitches(row) }
  }

  function takeChannels(response: ApiResult) {
    // A failed or malformed response leaves `prefs` null. `flip` and `save` both refuse to work
    // then, so settings that were never read cannot be overwritten.
    const prefs = response.ok ? parseChannelPrefs(response.data) : null
    if (prefs === null) {
      state.failed = response.ok
        ? '提醒方式返回不完整，请重试；取到前不能保存'
        : `提醒方式没取到：${messageFailureText(response)}`
      return
    }
    // Every row gets an entry here, even if nothing has been changed. An entry in `edits`
    // therefore does not mean an unsaved change; `channelChange` decides that by comparing it with
    // the row.
    const edits = Object.fromEntries(prefs.rows.map((row) => [row.group, effectiveSwitches(row)]))
    Object.assign(state, { prefs, edits, urgentVoice: prefs.urgentVoice })
  }

  const turn = createTurn()
  async function load() {
    const mine = turn.next()
    Object.assign(state, initial())
    const [channels, voices] = await Promise.all([hub.channels(), deps.voices.voices()])
    // If `load` has been called again meanwhile, these responses are dropped. `loading` stays true
    // until the later call has its own.
    if (!turn.isCurrent(mine)) return
    takeChannels(channels)
    // The voices are taken even if the channels have failed, as each part has its own failure
    // text.
    Object.assign(state, voicesIn(voices), { loading: false })
  }

  /**
   * Runs one write at a time. Resolves to null if the settings are read-only, another write is
   * running, or another person has signed in.
   */
  async function write<T>(work: (isSame: () => boolean) => Promise<T>): Promise<T | null> {
    if (deps.readOnly() || state.busy) return null
    const isSame = samePerson(deps.who)
    // Set before the first await, so a second click that follows immediately already finds the
    // write running and gets null.
    state.busy = true
    const result = await work(isSame)
    state.busy = false
    // The result is withheld after a change of person, so that callers neither apply it nor show a
    // message about it.
    return isSame() ? result : null
  }

  function flip(group: GroupKey, channel: Channel) {
    const [row, switches] = [rowOf(group), state.edits[group]]
    // A locked channel, or a group that is not loaded, is left alone. Refusing while a write runs
    // also keeps the switches from moving between building a request and taking its response.
    if (deps.readOnly() || state.busy || !row || !switches || isLocked(row, channel)) return
    state.edits = { ...state.edits, [group]: { ...switches, [channel]: !switches[channel] } }
  }

  async function setMute(group: GroupKey, mute: boolean) {
    const response = await write(() => hub.setMute(group, mute))
    // Looked up after the write, so that the stored value is merged into the row as it is now.
    const row = rowOf(group)
    if (!response || !row) return
    const stored = isObj(response.data) ? response.data.mute : null
    if (!response.ok) state.failed = `免打扰没改成：${failureReason(response)}`
    else if (typeof stored !== 'boolean')
      state.failed = '免打扰返回不完整，结果未确认，请重试读取设置'
    else {
      // The value comes from the response, not from `mute`. `takeRow` also resets the switches of
      // this group, while unsaved changes of other groups stay.
      takeRow({ ...row, mute: stored })
      toast.info('免打扰已立即生效；其他提醒方式仍需点保存')
    }
  }

  async function readGroup(group: GroupKey) {
    const scope = deps.scope()
    // Without a scope nothing is sent. A null from `write` ends the function in the same silent
    // way.
    const response = scope && (await write(() => hub.readGroup(group, scope)))
    if (!response) return
    const changed = isObj(response.data) ? num(response.data.changed) : null
    if (!response.ok) state.failed = `本类标为已读没成功：${failureReason(response)}`
    else if (changed === null) state.failed = '已读结果返回不完整，请刷新后确认'
    else {
      // A result of 0 is still a success: the toast is merely neutral, and `changed` is called all
      // the same.
      toast(readGroupText(response.data), changed > 0 ? 'success' : 'info')
      deps.changed()
    }
  }

  async function sample() {
    // Uses a flag of its own rather than `busy`, so a sample can play while a write runs. It plays
    // the selected voice, which need not be saved yet.
    if (state.sampling || !state.selectedVoice) return
    state.sampling = true
    await deps.hearSample(state.selectedVoice)
    state.sampling = false
  }

  function voiceChange(): Change[] {
    const { selectedVoice, currentVoice } = state
    // Returns a list of no or one change, so that `changesOf` can simply join the parts. With a as
    // the current voice, selecting a gives an empty list and selecting b gives one request.
    if (!selectedVoice || selectedVoice === currentVoice) return []
    const take = (data: unknown) => {
      const stored = savedVoice(data)
      if (stored !== null) state.currentVoice = stored
      return stored !== null
    }
    return [{ name: '音色', send: () => deps.voices.saveVoice(selectedVoice), take }]
  }

  function urgentChange(prefs: ChannelPrefs): Change[] {
    const { urgentVoice } = state
    if (urgentVoice === prefs.urgentVoice) return []
    const take = (data: unknown) => {
      const stored = isObj(data) ? data.voice : null
      if (typeof stored !== 'boolean' || !state.prefs) return false
      // Builds on `state.prefs` instead of the `prefs` parameter, which may be outdated once
      // another change of the same save has been taken.
      state.prefs = { ...state.prefs, urgentVoice: stored }
      return true
    }
    return [{ name: '紧急语音', send: () => hub.setUrgentVoice(urgentVoice), take }]
  }

  function channelChange(row: ChannelRow): Change[] {
    const edits = state.edits[row.group]
    const body = edits ? channelBody(row, edits) : null
    if (!body) return []
    const take = (data: unknown) => {
      const stored = parseChannelRow(data)
      // An answer about another group does not confirm this change; it is reported as unconfirmed
      // and the row stays as it was.
      if (stored?.group !== row.group) return false
      takeRow(stored)
      return true
    }
    return [{ name: row.label, send: () => hub.setChannels(row.group, body), take }]
  }

  // This order is both the order of the requests and the order of the names in the final message.
  const changesOf = (prefs: ChannelPrefs) => [
    ...voiceChange(),
    ...urgentChange(prefs),
    ...prefs.rows.flatMap(channelChange),
  ]

  const isUnsaved = () => state.prefs !== null && changesOf(state.prefs).length > 0

  /** Saves one change after another, and continues after a failure. */
  async function saveChanges(prefs: ChannelPrefs, isSame: () => boolean) {
    // The requests and their values are fixed before the first one is sent, so `take` can change
    // the state during the loop without altering what follows.
    const changes = changesOf(prefs)
    const saved: string[] = []
    const errors: string[] = []
    for (const { name, send, take } of changes) {
      const response = await send()
      // The remaining changes belong to the previous person and are not sent. The response that
      // has just arrived is not applied either.
      if (!isSame()) break
      // A change counts as saved only if the response is ok and contains the stored value. If 音色
      // succeeds and 紧急语音 comes back without a boolean, `saved` is 音色 and `errors` has one
      // unconfirmed entry.
      if (response.ok && take(response.data)) saved.push(name)
      else errors.push(`${name}：${response.ok ? UNCONFIRMED : failureReason(response)}`)
    }
    return { saved, errors }
  }

  async function save() {
    const { prefs } = state
    if (deps.readOnly() || state.busy) return
    state.failed = prefs ? '' : '提醒方式没取到，请先重试，暂时不能保存'
    if (!prefs) return
    const result = await write((isSame) => saveChanges(prefs, isSame))
    if (!result) return
    const { saved, errors } = result
    const names = saved.join('、')
    // Also called after a partial success, since some stored settings differ by then.
    if (saved.length > 0) deps.changed()
    if (errors.length > 0) {
      state.failed = `已保存：${names || '无'}；未保存或未确认：${errors.join('；')}`
      toast.error(state.failed)
      // The dialog stays open with the failed changes still shown. The next save compares again,
      // so changes whose stored value now matches are not sent twice.
      return
    }
    if (saved.length > 0) toast.success(`已保存：${names}`)
    else toast.info('没有改动，不用保存')
    deps.close()
  }

  // The freeze is shallow, so `state` itself stays writable. That is needed because no function
  // here puts a user's choice into `selectedVoice` or `urgentVoice`.
  return Object.freeze({ state, load, flip, setMute, readGroup, sample, save, isUnsaved })
}

export type ReceiveSettings = ReturnType<typeof createReceiveSettings>
