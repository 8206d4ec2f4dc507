/*
 * Connects one message screen to the shared inbox, the common confirmation dialog and the
 * signed-in person. Filters and selection belong to the screen that calls it, while loaded
 * messages and their reloads go through the one store.
 */
import { watch } from 'vue'
import { useReloads } from '../../../base/model_kit/reloads'
import { screenDeps } from '../../../base/model_kit/screen_deps'
import { store } from '../../../base/store'
import { confirm } from '../../../kit/dialogs/confirm'
import type { MessageTab } from './message_filter'
import { messageStore } from './message_store'
import { createMsgWorkspace } from './workspace'

/** Creates the filters, selection and actions of one message screen. All screens share an inbox. */
export function useMsgWorkspace(tab: MessageTab) {
  const workspace = createMsgWorkspace(tab, {
    ...screenDeps,
    messages: messageStore,
    ask: confirm,
  })
  useReloads([messageStore.inbox, messageStore.classes], { newerData: () => store.inboxReload })
  // Resets the facet and the selection, which belong to the previous view or person; the keyword
  // stays.
  watch([() => screenDeps.view.key, () => store.auth.me], workspace.changeView)
  return { ...workspace, inbox: messageStore.inbox }
}
