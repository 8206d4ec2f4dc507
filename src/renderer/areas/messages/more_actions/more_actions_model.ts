/*
 * Holds the state of the dialogs and the audio indicator that the messages of one screen share.
 * The screen calls `provideMoreActions` during setup, and components below it get the same object
 * from `useMoreActions`. An action puts a form model into `state`, where the screen can show it,
 * and a completed form calls `changed`.
 */
import { inject, provide, shallowReactive } from 'vue'
import type { InjectionKey } from 'vue'
import { shanghaiDate } from '../../../../core/tools/days'
import { createTurn } from '../../../../core/tools/turn'
import { api } from '../../../base/requests/api'
import { track } from '../../../base/requests/usage'
import { toast } from '../../../base/toasts'
import { playMessage } from '../../../base/voice/voice_api'
import { planApi } from '../../plans/shared/plan_api'
import { canOpenTask } from '../../tasks/shared/open_task'
import { todoApi } from '../../tasks/shared/todo_api'
import type { Msg } from '../records/message'
import { hubApi } from '../shared/hub_api'
import { createConversion } from './conversion_model'
import type { Conversion } from './conversion_model'
import { openMorning } from './morning_model'
import type { MorningEdit } from './morning_model'

/**
 * Further actions on a message. Their dialogs belong to the screen, not to the row, because the row
 * may disappear while the user is typing.
 */
function createMoreActions(changed: () => void) {
  const state = shallowReactive({
    conversion: null as Conversion | null,
    morning: null as MorningEdit | null,
    /** The id of the message whose audio is loading. */
    loadingAudio: null as number | null,
  })

  async function listen({ id }: Msg) {
    state.loadingAudio = id
    await playMessage(id)
    // If the user starts message 2 while 1 is loading, the end of 1 must not clear the indicator
    // of 2.
    if (state.loadingAudio === id) state.loadingAudio = null
  }

  // Replaces an earlier conversion. The default day is computed at this moment, not when the
  // screen was opened.
  function convert(message: Msg) {
    state.conversion = createConversion(message, {
      hub: hubApi,
      plan: planApi,
      todo: todoApi,
      today: shanghaiDate(0, Date.now()),
      canOpenTask,
      toast,
      track,
      onDone: changed,
    })
  }

  // Shared by all messages of the screen, so that only the latest request for a morning report may
  // open its form.
  const turn = createTurn()
  async function editMorning(message: Msg) {
    const mine = turn.next()
    const edit = await openMorning(message, { api, toast, onDone: changed })
    // When A is requested and then B, a late answer for A is dropped. A failed load gives null and
    // leaves `state.morning` as it was.
    if (edit && turn.isCurrent(mine)) state.morning = edit
  }

  return Object.freeze({
    state,
    listen,
    convert,
    editMorning,
  })
}

export type MoreActions = ReturnType<typeof createMoreActions>

/**
 * Not exported, so other modules reach the actions only through the two functions below.
 */
const KEY: InjectionKey<MoreActions> = Symbol('more actions of a message')

/** Called by a screen, so that the messages inside it can use `useMoreActions`. */
export function provideMoreActions(changed: () => void): MoreActions {
  const actions = createMoreActions(changed)
  provide(KEY, actions)
  return actions
}

export function useMoreActions(): MoreActions {
  const actions = inject(KEY)
  // Fails at once in a component outside such a screen, rather than later at the first click.
  if (!actions) throw new Error('useMoreActions needs a screen that calls provideMoreActions')
  return actions
}
