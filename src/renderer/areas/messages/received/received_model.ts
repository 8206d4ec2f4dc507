import { nextTick, shallowReactive, watch } from 'vue'
import { createTurn } from '../../../../core/tools/turn'
import type { PageStore } from '../../../base/store'
import { parseSame } from '../records/hub_responses'
import type { Msg } from '../records/message'
import type { HubApi } from '../shared/hub_api'
import type { MsgWorkspace } from '../workspace/workspace'

/** How long to wait for the list before the message to be opened is fetched on its own. */
const LIST_TIMEOUT_MS = 3000

export interface ReceivedDeps {
  readonly hub: Pick<HubApi, 'sameKind'>
  /** Set from outside this screen to open a message or the receive settings here. */
  readonly pageStore: Pick<PageStore, 'focusId' | 'channelsGuide'>
  readonly workspace: Pick<MsgWorkspace, 'state' | 'messages' | 'select'>
  /** Scrolls a row to the middle of the list. */
  readonly reveal: (id: number) => void
}

/**
 * Opens the drawer and the receive settings over the list, and shows messages that are opened from
 * outside this screen, such as from a popup.
 */
export function createReceived({ hub, pageStore, workspace, reveal }: ReceivedDeps) {
  const { messages } = workspace
  const state = shallowReactive({
    /** The message whose similar reminders the drawer shows. Not updated when the list reloads. */
    expanded: null as Msg | null,
    /** Whether the drawer unfolds the text: only if the message was opened from elsewhere. */
    showsText: false,
    settings: null as 'plain' | 'guide' | null,
    notice: '',
  })
  const turn = createTurn()
  let pending: number | null = null

  const loaded = (id: number) => messages.items.find((message) => message.id === id)

  const waitForList = () =>
    new Promise<void>((resolve) => {
      const stop = watch(() => messages.loading, end)
      const timer = setTimeout(end, LIST_TIMEOUT_MS)
      function end() {
        stop()
        clearTimeout(timer)
        resolve()
      }
    })

  async function fetchMessage(id: number) {
    const { ok, data } = await hub.sameKind(id)
    return ok ? parseSame(data)?.items.find((item) => item.id === id) : undefined
  }

  /**
   * Opens the message in `focusId`: selects it in the list, or shows it in the drawer if the list
   * lacks it.
   */
  async function focus() {
    const id = pageStore.focusId
    if (id === pending) return
    const mine = turn.next()
    pending = id
    if (id === null) return
    state.notice = ''
    // The drawer and the settings would cover the message.
    closeDrawer()
    state.settings = null
    Object.assign(workspace.state, { keyword: '', facet: 'all', selectedId: null })
    if (!loaded(id) && messages.loading) await waitForList()
    if (!turn.isCurrent(mine)) return
    const found = loaded(id) ?? (await fetchMessage(id))
    if (!turn.isCurrent(mine)) return

    pending = null
    pageStore.focusId = null
    if (!found) {
      state.notice = '这条消息暂时取不到，可能已无权查看，请刷新后重试'
      return
    }
    workspace.state.selectedId = id
    if (loaded(id)) {
      await nextTick()
      reveal(id)
    } else Object.assign(state, { expanded: found, showsText: true })
  }

  /**
   * Looks for the message in `focusId` again after the person or scope has changed. A late response
   * for the previous one is ignored.
   */
  async function focusAgain() {
    turn.next()
    pending = null
    await focus()
  }

  function expand(message: Msg) {
    workspace.select(message.id)
    Object.assign(state, { expanded: message, showsText: false })
  }

  function closeDrawer() {
    state.expanded = null
  }

  return Object.freeze({
    state,
    focus,
    focusAgain,
    closeDrawer,

    expand,

    /**
     * The list stays usable while the drawer is open; the drawer then shows the selected message.
     */
    select(message: Msg) {
      if (state.expanded) expand(message)
      else workspace.select(message.id)
    },

    /** Called when a filter of the top bar, such as the company, has changed. */
    async changeScope() {
      closeDrawer()
      state.settings = null
      await focusAgain()
    },

    guide() {
      if (!pageStore.channelsGuide) return
      pageStore.channelsGuide = false
      state.settings = 'guide'
    },
  })
}
