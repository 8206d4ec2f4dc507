import { shallowReactive } from 'vue'
import { isUrgent } from '../../../../core/unread_reminder'
import { createLoad } from '../../../base/model_kit/load'
import { readResponse } from '../../../base/model_kit/load_result'
import { createRequestRunner } from '../../../base/requests/request_runner'
import { withMalformedText } from '../../../base/requests/status_text'
import { messageOpen } from '../../../base/requests/usage'
import type { UsageEvent } from '../../../base/requests/usage'
import { samePerson, signedIn } from '../../../base/same_person'
import type { ShowToast } from '../../../base/toasts'
import { parseSame } from '../records/hub_responses'
import type { Msg } from '../records/message'
import type { HubApi } from '../shared/hub_api'
import { batchReadText, messageFailureText } from '../workspace/message_texts'

const MARKS = { read: '标为已读', done: '标为已处理' } as const

export interface DrawerDeps {
  readonly hub: Pick<HubApi, 'sameKind' | 'markRead' | 'markDone'>
  readonly toast: ShowToast
  readonly track: (event: UsageEvent) => void
  /** Called when messages may have been marked as read or done. */
  readonly changed: () => void
  readonly who?: () => unknown
}

const failureText = withMalformedText(messageFailureText, '同类提醒返回内容不完整，请重试')

/** The model of the message drawer: shows the similar reminders behind one row and marks them. */
export function createMsgDrawer({ hub, toast, track, changed, who = signedIn }: DrawerDeps) {
  const state = shallowReactive({
    /** Ids of the reminders whose full text is shown. */
    opened: new Set<number>() as ReadonlySet<number>,
  })
  const runner = createRequestRunner(who)
  let shown = 0
  const same = createLoad({
    scope: () => shown,
    ask: async (id) => readResponse(await hub.sameKind(id), parseSame, failureText),
  })

  const waiting = () => same.state.data?.items.filter(({ seen }) => !seen) ?? []
  /** Reminders that can be marked as read together. Urgent ones have to be marked one by one. */
  const readable = () => waiting().filter((item) => !isUrgent(item))

  async function load() {
    if (shown > 0) await same.load()
  }

  /**
   * Loads the reminders similar to `message`; null empties the drawer. With `showsText`, the
   * message's own text is shown at once.
   */
  async function show(message: Msg | null, showsText = false) {
    const id = message?.id ?? 0
    if (id !== shown) state.opened = new Set(showsText ? [id] : [])
    shown = id
    if (id === 0) same.reset()
    await load()
  }

  /** Marks one reminder. Resolves to false if that failed or another person has signed in. */
  async function mark({ id }: Msg, as: keyof typeof MARKS): Promise<boolean> {
    const isSame = samePerson(who)
    const { ok } = await (as === 'read' ? hub.markRead(id) : hub.markDone(id))
    if (!isSame()) return false
    if (!ok) {
      toast.error(`${MARKS[as]}没成功，请再点一次`)
      return false
    }
    await load()
    changed()
    return true
  }

  async function markAllRead() {
    const items = readable()
    const urgent = waiting().filter(isUrgent).length
    if (items.length === 0) return
    const result = await runner.run(items, ({ id }) => hub.markRead(id))
    if (result === null) return
    const { done, failed } = result
    const text = batchReadText(done.length, failed.length, urgent)
    toast(text, failed.length > 0 ? 'error' : 'success')
    await load()
    changed()
  }

  function toggleBody({ id, group }: Msg) {
    const opened = new Set(state.opened)
    if (!opened.delete(id)) {
      opened.add(id)
      track(messageOpen(group))
    }
    state.opened = opened
  }

  return Object.freeze({
    state,
    same,
    progress: runner.progress,
    readable,
    load,
    show,
    mark,
    markAllRead,
    toggleBody,
  })
}

/**
 * The latest version of the opened message: from the inbox, else from the similar reminders, else
 * as it was opened.
 */
export function latestOf(opened: Msg, list: readonly Msg[], same: readonly Msg[]): Msg {
  const isIt = ({ id }: { readonly id: number }) => id === opened.id
  return list.find(isIt) ?? same.find(isIt) ?? opened
}

/** Makes a row of the drawer's table. */
export const rowOf = (message: Msg) => ({
  id: message.id,
  message,
  level: message.urgent ? '紧急' : '一般',
  read: message.seen,
})

export const stateText = (done: boolean, read: boolean) =>
  done ? '已处理' : read ? '已读' : '未读'
