import { shallowReactive } from 'vue'
import { createTurn } from '../../../core/tools/turn'
import type { ShowToast } from '../toasts'

/** The dependencies that all settings share. */
export interface SettingDeps {
  /** True while the user views the client as somebody else. */
  readonly readOnly: () => boolean
  readonly toast: ShowToast
}

export interface HostSettingDeps<Value, Change> extends SettingDeps {
  readonly read: () => Promise<Value>
  /** Resolves to null if the setting could not be saved. */
  readonly write: (change: Change) => Promise<Value | null>
}

/** A setting that the main process stores on this computer. */
export function createHostSetting<Value, Change>(deps: HostSettingDeps<Value, Change>) {
  const { read, write, readOnly, toast } = deps
  const state = shallowReactive({ value: null as Value | null, saving: false })
  const turn = createTurn()

  async function load() {
    const mine = turn.next()
    const value = await read()
    if (turn.isCurrent(mine)) state.value = value
  }

  async function change(newValue: Change, doneText: string) {
    if (readOnly() || state.saving) return
    state.saving = true
    const saved = await write(newValue)
    state.saving = false
    if (saved === null) {
      toast.error('设置没存上，请稍后再试')
      return
    }
    turn.next()
    state.value = saved
    toast.success(doneText)
  }

  return Object.freeze({ state, load, change })
}
