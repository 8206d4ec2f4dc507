import { onMounted, watch } from 'vue'
import { saveCsv } from '../../../base/save_file'
import { store } from '../../../base/store'
import { toast } from '../../../base/toasts'
import { tdView } from '../../../base/view/td_view'
import { messageStore } from './message_store'
import type { MessageTab } from './message_store'
import { createMsgWorkspace } from './workspace'

/** A screen's own workspace, loaded afresh whenever the inbox, the top bar or the person changes. */
export function useMsgWorkspace(tab: MessageTab) {
  const workspace = createMsgWorkspace(tab, {
    messages: messageStore,
    person: () => store.auth.me,
    view: () => tdView,
    toast,
    save: saveCsv,
  })
  onMounted(workspace.refresh)
  watch(() => store.inboxReload, workspace.refresh)
  watch([() => tdView.key, () => store.auth.me], workspace.changeView)
  return workspace
}
