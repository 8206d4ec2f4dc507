import { shallowReactive } from 'vue'
import { createTurn } from '../../../core/tools/turn'
import type { ShowToast } from '../toasts'

/** What all settings ask of the screen around them. */
export interface SettingDeps {
  /** A manager who views the client as somebody else changes nothing. */
  readonly readOnly: () => boolean
  readonly toast: ShowToast
}

export interface HostSettingDeps<Value, Change> extends SettingDeps {
  readonly read: () => Promise<Value>
  /** Answers null when it could not be kept. */
  readonly write: (change: Change) => Promise<Value | null>
}

/** Something that the main process keeps on this computer. */
export function createHostSetting<Value, Change>(deps: HostSettingDeps<Value, Change>) {
  const { read, write, readOnly, toast } = deps
  const state = shallowReactive({ value: null as Value | null, saving: false })
  const turn = createTurn()

  async function load() {
    const mine = turn.next()
    const value = await read()
    if (turn.isCurrent(mine)) state.value = value
  }

  async function change(wish: Change, doneText: string) {
    if (readOnly() || state.saving) return
    state.saving = true
    const kept = await write(wish)
    state.saving = false
    if (kept === null) {
      toast.error('设置没存上，请稍后再试')
      return
    }
    turn.next()
    state.value = kept
    toast.success(doneText)
  }

  return Object.freeze({ state, load, change })
}
